import type { LeaveStatus } from "@/contract/constants/leave";
import type { ReimbursementStatus } from "@/contract/constants/reimbursement";
import type { BadgeVariant } from "@/ui/kit/Badge";
import { badgeColumn } from "@/ui/kit/tables/columns";

type RequestStatus = LeaveStatus | ReimbursementStatus;

const VARIANT: Record<RequestStatus, BadgeVariant> = {
  pending: "warning",
  approved: "success",
  rejected: "danger",
  cancelled: "neutral",
  paid: "neutral",
};

/** What has become of what the staff ask for: days off, corrections, money. */
export const requestStatusColumn = <R extends { status: RequestStatus }>() =>
  badgeColumn<R>(
    "Status",
    ({ status }) => status,
    ({ status }) => VARIANT[status],
    { width: 104 },
  );
