import type { ComponentProps } from "react";
import { Button } from "@/ui/kit/Button";
import { SearchField } from "@/ui/kit/fields/SearchField";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { useSectionState } from "@/ui/modules/tasks/page/sectionState";
import { QueryState } from "@/ui/records/QueryState";
import { RecordsTable } from "./RecordsTable";
import { SectionPanel } from "./SectionPanel";

interface RecordsPanelProps<T> {
  title: string;
  query: ComponentProps<typeof QueryState>["query"];
  records: readonly T[] | undefined;
  columns: readonly TableColumn<T>[];
  /** The texts in which a record is searched for. */
  textsOf: (record: T) => readonly (string | null | undefined)[];
  onAdd: () => void;
}

/** The records of one kind that belong to a task: to look through, and to add to. */
export function RecordsPanel<T extends { id: string }>({
  title,
  query,
  records,
  columns,
  textsOf,
  onAdd,
}: RecordsPanelProps<T>) {
  const [search, setSearch] = useSectionState(`${title}.search`, "");
  const wanted = search.trim().toLowerCase();
  const found = records?.filter(
    (record) => !wanted || textsOf(record).some((text) => text?.toLowerCase().includes(wanted)),
  );

  return (
    <SectionPanel
      title={title}
      count={records?.length}
      actions={
        <>
          <SearchField
            placeholder="Search"
            value={search}
            onChange={setSearch}
            width={220}
            className="min-w-0 basis-30!"
          />
          <Button disabled={!records?.length} onClick={() => showComingSoonToast("Export")}>
            Export
          </Button>
          <Button variant="tinted" onClick={onAdd}>
            Add
          </Button>
        </>
      }
    >
      {found ? (
        <RecordsTable label={title} columns={columns} rows={found} rowsPerPage={50} count={found.length} />
      ) : (
        <QueryState query={query} noun={title.toLowerCase()} />
      )}
    </SectionPanel>
  );
}
