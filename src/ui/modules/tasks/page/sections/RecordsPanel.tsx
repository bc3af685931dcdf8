import type { ComponentProps } from "react";
import { Button } from "@/ui/kit/Button";
import type { TableColumn } from "@/ui/kit/DataTable";
import { formatNumber } from "@/ui/kit/numbers";
import { SearchField } from "@/ui/kit/SearchField";
import { tellComingSoon } from "@/ui/kit/toastStore";
import { WholeTable } from "@/ui/kit/WholeTable";
import { useSectionState } from "@/ui/modules/tasks/page/sectionState";
import { QueryState } from "@/ui/records/QueryState";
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
          <Button disabled={!records?.length} onClick={() => tellComingSoon("Export")}>
            Export
          </Button>
          <Button variant="tinted" onClick={onAdd}>
            Add
          </Button>
        </>
      }
    >
      {found ? (
        <div className="overflow-hidden rounded-card border border-faint">
          <WholeTable label={title} columns={columns} rows={found} />
          <footer className="flex h-10 items-center justify-end gap-4 px-3.5 text-small text-subtle">
            <span>Rows per page: 50</span>
            <span>
              {found.length > 0 ? 1 : 0}-{formatNumber(found.length)} of {formatNumber(found.length)}
            </span>
          </footer>
        </div>
      ) : (
        <QueryState query={query} what={title.toLowerCase()} />
      )}
    </SectionPanel>
  );
}
