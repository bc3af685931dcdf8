import { ListChecks, RefreshCw } from "lucide-react";
import { useMemo } from "react";
import type { Task } from "@/contract/tasks";
import { shortTaskId } from "@/rules/tasks/taskRow";
import { searchTasks, tasksOfMember } from "@/rules/team/memberTasks";
import { useUserClientAssignments } from "@/ui/data/clientAssignees";
import { useTasks } from "@/ui/data/tasks";
import { Avatar } from "@/ui/kit/Avatar";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { SearchField } from "@/ui/kit/fields/SearchField";
import { Icon } from "@/ui/kit/Icon";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { SectionCard } from "@/ui/kit/SectionCard";
import { codeColumn, dateColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import { DataTable, type TableColumn } from "@/ui/kit/tables/DataTable";
import { TwoLineCell } from "@/ui/kit/tables/TwoLineCell";
import { personInitials } from "@/ui/kit/text";
import { openTask } from "@/ui/modules/tasks/openTask";
import { TaskStatusBadge } from "@/ui/modules/tasks/TaskStatusBadge";
import { useTabState } from "@/ui/navigation/useTabState";
import { QueryState } from "@/ui/records/QueryState";
import { useSelection } from "@/ui/records/useSelection";

const renderAvatar = (name: string | undefined) =>
  name ? <Avatar size={26} initials={personInitials(name)} title={name} /> : "-";

const COLUMNS: TableColumn<Task>[] = [
  codeColumn("ID", ({ id }) => shortTaskId(id), { width: 104 }),
  nameColumn("Task Name", ({ name }) => name || "-", { width: 220, pinned: false }),
  {
    header: "Client",
    width: 220,
    grows: true,
    cell: ({ businessName, clientCode }) => (
      <TwoLineCell
        isPlain
        avatarTone="danger"
        initials={personInitials(businessName ?? "")}
        primary={businessName ?? "—"}
        secondary={clientCode}
      />
    ),
  },
  textColumn("Service", ({ serviceName }) => serviceName, { width: 150 }),
  dateColumn("End Date", ({ targetDate }) => targetDate),
  { header: "Assignee", width: 86, cell: ({ assigneeName }) => renderAvatar(assigneeName) },
  { header: "Reviewer", width: 86, cell: ({ reviewerName }) => renderAvatar(reviewerName) },
  { header: "Status", width: 164, cell: ({ status }) => <TaskStatusBadge status={status} /> },
];

/** The tasks that are assigned to the staff member, and all tasks of their clients. */
export function TasksTab({ employeeId }: { employeeId: string }) {
  const query = useTasks();
  const clients = useUserClientAssignments(employeeId);
  const [search, setSearch] = useTabState("tasks.search", "");
  const tasks = useMemo(() => {
    const clientIds = (clients.data ?? []).map(({ clientId }) => clientId);
    return tasksOfMember(employeeId, clientIds, query.data ?? []);
  }, [employeeId, clients.data, query.data]);
  const selection = useSelection(tasks);
  const shownTasks = useMemo(() => searchTasks(tasks, search), [tasks, search]);
  // The clients' tasks would be missing until the clients are loaded.
  const isLoaded = query.data !== undefined && clients.data !== undefined;

  return (
    <SectionCard
      icon={ListChecks}
      hue="blue"
      title="Task List"
      count={isLoaded ? shownTasks.length : undefined}
      actions={
        <>
          <SearchField value={search} onChange={setSearch} placeholder="Search" />
          <Button
            size="sm"
            disabled={selection.ids.length === 0}
            onClick={() => showComingSoonToast("Re-Assign")}
          >
            <Icon icon={RefreshCw} size={13} />
            Re-Assign
          </Button>
        </>
      }
    >
      {isLoaded && shownTasks.length > 0 ? (
        <DataTable
          filterKey={search}
          columns={COLUMNS}
          data={shownTasks}
          {...selection.tableProps}
          onRowClick={openTask}
        />
      ) : (
        <QueryState query={query} noun="tasks">
          <QueryState query={clients} noun="clients">
            <EmptyState
              icon={ListChecks}
              title="No tasks assigned"
              description="Tasks assigned to this team member, or belonging to a client assigned to them, will appear here."
            />
          </QueryState>
        </QueryState>
      )}
    </SectionCard>
  );
}
