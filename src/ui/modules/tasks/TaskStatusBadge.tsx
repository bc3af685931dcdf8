import type { TaskStatus } from "@/contract/constants/tasks";
import { Badge, type BadgeVariant } from "@/ui/kit/Badge";

const STATUS_TONES: Record<TaskStatus, BadgeVariant> = {
  Pending: "neutral",
  "In Progress": "warning",
  "Sent for Review": "info",
  "Return for Correction": "warning",
  Completed: "success",
  "On Hold": "neutral",
  Cancelled: "danger",
};

/** A task's status on its own page. Lists use `LIST_STATUS_TONES` instead. */
export const TaskStatusBadge = ({ status }: { status: TaskStatus }) => (
  <Badge variant={STATUS_TONES[status]}>{status}</Badge>
);

export const LIST_STATUS_TONES: Record<TaskStatus, BadgeVariant> = {
  Pending: "neutral",
  "In Progress": "info",
  "Sent for Review": "warning",
  "Return for Correction": "warning",
  Completed: "success",
  "On Hold": "warning",
  Cancelled: "danger",
};
