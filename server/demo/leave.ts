import type { LeaveStatus, LeaveType } from "@/contract/constants/leave";
import { leaveDays } from "@/rules/leave/leaveDays";
import type { Demo } from "./demoFirm";
import { workingDay } from "./holidays";

const NISHA = "Nisha Kulkarni";

type Asked = [
  name: string,
  leaveType: LeaveType,
  days: [first: number, last: number, startTime?: string],
  status: LeaveStatus,
  reason: string,
];

const REQUESTS: Asked[] = [
  ["Imran Shaikh", "sick", [-16, -15], "approved", "Fever"],
  ["Meera Krishnan", "casual", [-11, -11], "approved", "Moving house"],
  ["Tanvi Menon", "casual", [-9, -9], "cancelled", "Family function"],
  ["Divya Reddy", "sick", [0, 0], "approved", "Doctor's appointment"],
  ["Ananya Prabhu", "casual", [6, 8], "pending", "A wedding in Mangaluru"],
  ["Ravi Iyer", "earned", [9, 9], "pending", "Family function"],
  ["Joseph Baptista", "casual", [14, 14, "14:00"], "rejected", "School meeting"],
  ["Sameer Dutta", "earned", [18, 22], "approved", "Holidays in Kolkata"],
  ["Pooja Shetty", "lwp", [24, 29], "pending", "Preparing for the examinations"],
];

/** Who is away today and in the coming weeks, and what Nisha has decided so far. */
export function fillLeave({ as, member, day, at }: Demo): void {
  for (const [name, leaveType, [first, last, startTime = null], status, reason] of REQUESTS) {
    // A day off needs no leave: it begins on the next working day, and ends on the last one before.
    const startDate = workingDay(day(first));
    const endDate = [startDate, workingDay(day(last), -1)].sort()[1];
    const askedAt = Math.min(first, 0) - 2;
    const asker = as(name, at(askedAt, "11:20"));
    const { id } = asker.add("leave", {
      userId: member(name).id,
      leaveType,
      startDate,
      endDate,
      days: startTime ? 0.5 : leaveDays(startDate, endDate),
      startTime,
      reason,
      status: "pending",
      approvedBy: null,
      approvedAt: null,
      rejectionReason: null,
    });
    if (status === "pending") continue;
    if (status === "cancelled") {
      as(name, at(askedAt, "16:05")).edit(
        "leave",
        id,
        { status },
        { happened: status, summary: "withdrew a leave request" },
      );
      continue;
    }
    const decidedAt = at(askedAt, "17:40");
    const decision =
      status === "approved"
        ? { approvedBy: member(NISHA).id, approvedAt: decidedAt }
        : { rejectionReason: "The audit at Silk House ends that day." };
    const told = { happened: status, summary: `${status} the leave request of ${name}` };
    as(NISHA, decidedAt).edit("leave", id, { status, ...decision }, told);
  }
}
