import type { LeaveStatus, LeaveType } from "@/contract/constants/leave";
import { leaveDays } from "@/rules/leave/leaveDays";
import type { DemoFirm } from "./demoFirm";
import { toWorkingDay } from "./holidays";

const MANAGER = "Nisha Kulkarni";

type LeaveRequestRow = [
  name: string,
  leaveType: LeaveType,
  /** Days from today. With a start time, it is half a day. */
  days: [firstDay: number, lastDay: number, startTime?: string],
  status: LeaveStatus,
  reason: string,
];

const REQUESTS: LeaveRequestRow[] = [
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

export function fillLeave({ recordsAs, getStaffMember, dayFromToday, timestampAt }: DemoFirm): void {
  for (const [name, leaveType, [firstDay, lastDay, startTime = null], status, reason] of REQUESTS) {
    // Leave must start and end on a working day.
    const startDate = toWorkingDay(dayFromToday(firstDay));
    const endDate = [startDate, toWorkingDay(dayFromToday(lastDay), -1)].sort()[1];
    const requestDay = Math.min(firstDay, 0) - 2;
    const requesterRecords = recordsAs(name, timestampAt(requestDay, "11:20"));
    const { id } = requesterRecords.add("leave", {
      userId: getStaffMember(name).id,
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
      recordsAs(name, timestampAt(requestDay, "16:05")).edit(
        "leave",
        id,
        { status },
        { happened: status, summary: "withdrew a leave request" },
      );
      continue;
    }
    const decidedAt = timestampAt(requestDay, "17:40");
    const decision =
      status === "approved"
        ? { approvedBy: getStaffMember(MANAGER).id, approvedAt: decidedAt }
        : { rejectionReason: "The audit at Silk House ends that day." };
    const logEntry = { happened: status, summary: `${status} the leave request of ${name}` };
    recordsAs(MANAGER, decidedAt).edit("leave", id, { status, ...decision }, logEntry);
  }
}
