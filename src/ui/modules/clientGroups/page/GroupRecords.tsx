import type { LucideIcon } from "lucide-react";
import type { ComponentProps } from "react";
import type { combineLists } from "@/ui/data/api/combineLists";
import { EmptyState } from "@/ui/kit/EmptyState";
import { SectionCard } from "@/ui/kit/SectionCard";
import { UnpagedTable } from "@/ui/kit/tables/UnpagedTable";
import { QueryErrorState } from "@/ui/records/QueryErrorState";

interface GroupRecordsProps<T>
  extends Pick<ComponentProps<typeof UnpagedTable<T & { id: string }>>, "columns" | "onRowClick"> {
  icon: LucideIcon;
  title: "Tasks" | "Invoices";
  records: ReturnType<typeof combineLists<T & { id: string }>>;
}

/** A table of all tasks or invoices in a group. If loading fails for some clients, an error is shown above the rest. */
export function GroupRecords<T>({ icon, title, records, ...table }: GroupRecordsProps<T>) {
  const { data, isLoading, error, refetch } = records;
  const noun = title.toLowerCase();
  if (isLoading) {
    return (
      <p role="status" className="px-4 py-8 text-center text-faint">
        Loading {noun}…
      </p>
    );
  }
  return (
    <>
      {error && <QueryErrorState noun={`all ${noun}`} error={error} onRetry={refetch} />}
      {(data.length > 0 || !error) && (
        <SectionCard title={title} className="shrink-0">
          {data.length > 0 ? (
            <UnpagedTable label={title} rows={data} {...table} />
          ) : (
            <EmptyState
              icon={icon}
              title={`No ${noun} yet`}
              description={
                title === "Tasks"
                  ? "Tasks across every member client will show up here."
                  : "Invoices billed to any member client will show up here."
              }
            />
          )}
        </SectionCard>
      )}
    </>
  );
}
