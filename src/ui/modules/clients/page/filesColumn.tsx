import { Paperclip } from "lucide-react";
import { Icon } from "@/ui/kit/Icon";
import type { TableColumn } from "@/ui/kit/tables/DataTable";

/** Shows the number of files, or a dash if there are none. */
export const filesColumn = <T,>(getFileCount: (record: T) => number): TableColumn<T> => ({
  header: "Files",
  width: 76,
  cell: (record) =>
    getFileCount(record) > 0 ? (
      <span className="flex items-center gap-1.5">
        <Icon icon={Paperclip} size={13} color="faint" />
        {getFileCount(record)}
      </span>
    ) : (
      <span className="text-fainter">—</span>
    ),
});
