import { RefreshCw } from "lucide-react";
import { isOpen } from "@/rules/tasks/isOpen";
import type { DisplayTask } from "@/rules/tasks/taskRow";
import { Badge } from "@/ui/kit/Badge";
import { cn } from "@/ui/kit/cn";
import { formatDateOnly } from "@/ui/kit/dates";
import { Icon } from "@/ui/kit/Icon";
import { SingleLineName } from "@/ui/kit/SingleLineName";
import { badgeColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { TwoLineCell } from "@/ui/kit/tables/TwoLineCell";
import { businessInitials } from "@/ui/kit/text";
import { LIST_STATUS_TONES } from "@/ui/modules/tasks/TaskStatusBadge";
import { actionsColumn } from "@/ui/records/RowActions";

interface TaskColumnsOptions {
  /** Open tasks that were due before this date are highlighted. */
  today: string;
  onDelete: (task: DisplayTask) => void;
}

export const taskColumns = ({ today, onDelete }: TaskColumnsOptions): TableColumn<DisplayTask>[] => [
  {
    header: "ID",
    width: 94,
    pinned: true,
    cell: ({ displayId }) => (
      <span className="font-mono text-brand text-small tracking-[-0.02em]">{displayId}</span>
    ),
  },
  nameColumn(
    "Name",
    (task) => (
      <span className={isOpen(task) ? "font-semibold text-primary" : "font-medium text-subtle"}>
        <SingleLineName name={task.name} />
      </span>
    ),
    { width: 232 },
  ),
  {
    header: "Client",
    width: 220,
    grows: true,
    cell: ({ clientName, clientCode }) => (
      <TwoLineCell
        initials={businessInitials(clientName)}
        primary={clientName}
        secondary={clientCode}
        isPlain
      />
    ),
  },
  {
    header: "Service",
    width: 132,
    grows: true,
    cell: ({ service, category }) => (
      <div className="leading-4.5">
        <p className="truncate">{service}</p>
        {service !== "—" && <p className="truncate text-faint text-tiny">{category}</p>}
      </div>
    ),
  },
  textColumn("Assignee", ({ assigneeNames }) => assigneeNames.join(", "), { width: 130 }),
  {
    header: "Type",
    width: 176,
    cell: ({ type, frequency }) =>
      type === "Recurring" ? (
        <Badge variant="info">
          <Icon icon={RefreshCw} size={11} />
          {frequency ? `Recurring · ${frequency}` : "Recurring"}
        </Badge>
      ) : (
        <Badge>{type}</Badge>
      ),
  },
  {
    header: "Due",
    width: 112,
    cell: (task) => (
      <span
        className={cn(
          "font-mono text-small tracking-[-0.02em]",
          isOpen(task) && task.targetDate < today && "font-semibold text-danger",
        )}
      >
        {formatDateOnly(task.targetDate)}
      </span>
    ),
  },
  badgeColumn(
    "Status",
    ({ status }) => status,
    ({ status }) => LIST_STATUS_TONES[status],
    { width: 154 },
  ),
  badgeColumn(
    "Billing",
    ({ billingStatus }) => billingStatus,
    () => "success",
    { width: 112 },
  ),
  actionsColumn(({ name }) => name, { onDelete }),
];
