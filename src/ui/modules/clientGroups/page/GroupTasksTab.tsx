import { ListChecks } from "lucide-react";
import type { TaskStatus } from "@/contract/choices/tasks";
import type { Task } from "@/contract/tasks";
import { useTasksForClients } from "@/ui/data/tasks";
import type { BadgeVariant } from "@/ui/kit/Badge";
import { badgeColumn, dateColumn, nameColumn } from "@/ui/kit/columns";
import type { TableColumn } from "@/ui/kit/DataTable";
import { EmptyState } from "@/ui/kit/EmptyState";
import { SectionCard } from "@/ui/kit/SectionCard";
import { TwoLineCell } from "@/ui/kit/TwoLineCell";
import { WholeTable } from "@/ui/kit/WholeTable";
import { businessInitials } from "@/ui/kit/words";
import { QueryErrorState } from "@/ui/records/QueryErrorState";

const STATUS_TONE: Record<TaskStatus, BadgeVariant> = {
  Pending: "neutral",
  "In Progress": "info",
  "Sent for Review": "warning",
  "Return for Correction": "warning",
  "On Hold": "warning",
  Completed: "success",
  Cancelled: "danger",
};

const COLUMNS: TableColumn<Task>[] = [
  nameColumn("Task", ({ name, serviceName }) => (
    <>
      <p className="truncate font-semibold text-primary leading-4.5">{name}</p>
      <p className="truncate text-faint text-tiny leading-5">{serviceName ?? "—"}</p>
    </>
  )),
  nameColumn(
    "Client",
    ({ businessName }) =>
      businessName && (
        <TwoLineCell initials={businessInitials(businessName)} primary={businessName} avatarShape="circle" />
      ),
    { pinned: false },
  ),
  dateColumn("Due date", ({ targetDate }) => targetDate),
  badgeColumn(
    "Status",
    ({ status }) => status,
    ({ status }) => STATUS_TONE[status],
    { width: 164 },
  ),
];

/** What the firm does for the clients of a group, client by client. */
export function GroupTasksTab({ clientIds }: { clientIds: readonly string[] }) {
  const { data, isLoading, error, refetch } = useTasksForClients(clientIds);
  if (isLoading) {
    return (
      <p role="status" className="px-4 py-8 text-center text-faint">
        Loading tasks…
      </p>
    );
  }
  return (
    <>
      {error && <QueryErrorState what="all tasks" error={error} onRetry={refetch} />}
      {(data.length > 0 || !error) && (
        <SectionCard title="Tasks" className="shrink-0">
          {data.length > 0 ? (
            <WholeTable label="Tasks" columns={COLUMNS} rows={data} />
          ) : (
            <EmptyState
              icon={ListChecks}
              title="No tasks yet"
              description="Tasks across every member client will show up here."
            />
          )}
        </SectionCard>
      )}
    </>
  );
}
