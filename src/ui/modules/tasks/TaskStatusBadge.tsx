import type { TaskStatus } from "@/contract/constants/tasks";
import { Badge, type BadgeVariant } from "@/ui/kit/Badge";

const TONES: Record<TaskStatus, BadgeVariant> = {
  Pending: "neutral",
  "In Progress": "warning",
  "Sent for Review": "info",
  "Return for Correction": "warning",
  Completed: "success",
  "On Hold": "neutral",
  Cancelled: "danger",
};

/** How far a task is, where one is looked at by itself. Lists have tones of their own. */
export const TaskStatusBadge = ({ status }: { status: TaskStatus }) => (
  <Badge variant={TONES[status]}>{status}</Badge>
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
