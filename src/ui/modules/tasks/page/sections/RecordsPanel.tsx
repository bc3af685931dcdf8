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
  getSearchTexts: (record: T) => readonly (string | null | undefined)[];
  onAdd: () => void;
}

/** A table of a task's records, such as its expenses, with a search field and a button to add one. */
export function RecordsPanel<T extends { id: string }>({
  title,
  query,
  records,
  columns,
  getSearchTexts,
  onAdd,
}: RecordsPanelProps<T>) {
  const [search, setSearch] = useSectionState(`${title}.search`, "");
  const searchText = search.trim().toLowerCase();
  const matchingRecords = records?.filter(
    (record) =>
      !searchText || getSearchTexts(record).some((text) => text?.toLowerCase().includes(searchText)),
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
      {matchingRecords ? (
        <RecordsTable
          label={title}
          columns={columns}
          rows={matchingRecords}
          rowsPerPage={50}
          count={matchingRecords.length}
        />
      ) : (
        <QueryState query={query} noun={title.toLowerCase()} />
      )}
    </SectionPanel>
  );
}
