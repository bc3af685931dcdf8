import { Paperclip } from "lucide-react";
import { Icon } from "@/ui/kit/Icon";
import type { TableColumn } from "@/ui/kit/tables/DataTable";

/** How many files a record has, if it has any. */
export const filesColumn = <T,>(countOf: (record: T) => number): TableColumn<T> => ({
  header: "Files",
  width: 76,
  cell: (record) =>
    countOf(record) > 0 ? (
      <span className="flex items-center gap-1.5">
        <Icon icon={Paperclip} size={13} color="faint" />
        {countOf(record)}
      </span>
    ) : (
      <span className="text-fainter">—</span>
    ),
});
