import { ListChecks } from "lucide-react";
import type { Task } from "@/contract/tasks";
import { useTasksForClients } from "@/ui/data/tasks";
import { SingleLineName } from "@/ui/kit/SingleLineName";
import { badgeColumn, dateColumn, nameColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { TwoLineCell } from "@/ui/kit/tables/TwoLineCell";
import { businessInitials } from "@/ui/kit/text";
import { LIST_STATUS_TONES } from "@/ui/modules/tasks/TaskStatusBadge";
import { GroupRecords } from "./GroupRecords";

const COLUMNS: TableColumn<Task>[] = [
  nameColumn("Task", ({ name, serviceName }) => (
    <>
      <p className="truncate font-semibold text-primary leading-4.5">
        <SingleLineName name={name} />
      </p>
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
    ({ status }) => LIST_STATUS_TONES[status],
    { width: 164 },
  ),
];

/** The tasks of all clients in a group, sorted by client. */
export const GroupTasksTab = ({ clientIds }: { clientIds: readonly string[] }) => (
  <GroupRecords icon={ListChecks} title="Tasks" records={useTasksForClients(clientIds)} columns={COLUMNS} />
);
