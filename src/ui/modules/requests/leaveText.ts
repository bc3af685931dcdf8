import type { LeaveStatus } from "@/contract/constants/leave";
import type { LeaveRequest } from "@/contract/leave";
import type { BadgeVariant } from "@/ui/kit/Badge";
import { formatDateOnly, formatTime12 } from "@/ui/kit/dates";

/** Such as "Half day", "Full day" or "Full days (3)". */
export function formatLeaveDuration(days: number): string {
  if (days === 0.5) return "Half day";
  return days === 1 ? "Full day" : `Full days (${days})`;
}

/** Such as "28 Dec 2026 – 30 Dec 2026". Half days have a start time, as in "05 Jan 2027, from 2:00 pm". */
export function formatLeaveDates({
  startDate,
  endDate,
  startTime,
}: Pick<LeaveRequest, "startDate" | "endDate" | "startTime">): string {
  const first = formatDateOnly(startDate);
  if (startDate !== endDate) return `${first} – ${formatDateOnly(endDate)}`;
  return startTime ? `${first}, from ${formatTime12(startTime)}` : first;
}

export const LEAVE_STATUS_BADGE: Record<LeaveStatus, { label: string; variant: BadgeVariant }> = {
  pending: { label: "Requested", variant: "warning" },
  approved: { label: "Approved", variant: "success" },
  rejected: { label: "Rejected", variant: "danger" },
  cancelled: { label: "Cancelled", variant: "neutral" },
};
