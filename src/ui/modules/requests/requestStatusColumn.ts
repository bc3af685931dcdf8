import type { LeaveStatus } from "@/contract/constants/leave";
import type { ReimbursementStatus } from "@/contract/constants/reimbursement";
import type { BadgeVariant } from "@/ui/kit/Badge";
import { badgeColumn } from "@/ui/kit/tables/columns";

type RequestStatus = LeaveStatus | ReimbursementStatus;

const STATUS_VARIANT: Record<RequestStatus, BadgeVariant> = {
  pending: "warning",
  approved: "success",
  rejected: "danger",
  cancelled: "neutral",
  paid: "neutral",
};

/** The status column for requests for leave, regularization and reimbursement. */
export const requestStatusColumn = <R extends { status: RequestStatus }>() =>
  badgeColumn<R>(
    "Status",
    ({ status }) => status,
    ({ status }) => STATUS_VARIANT[status],
    { width: 104 },
  );
