import { defineHandlers, type StaffRequest } from "@server/api/defineHandlers";
import { getVisibleMemberOrThrow } from "@server/business/attendanceDays";
import { getPendingRequestOrThrow, selfApprovalField } from "@server/business/requests";
import type { Firm } from "@server/store/firm";
import { Refusal, refuseField } from "@server/store/refusal";
import { getSetting } from "@server/store/settings";
import type { LeaveRecord } from "@server/store/tables/leave";
import { type LeaveStatus, type LeaveType, leaveTypes } from "@/contract/constants/leave";
import type { LeaveBalanceEntry, LeaveRequest, leaveOperations } from "@/contract/leave";
import { leaveDays } from "@/rules/leave/leaveDays";

const MAX_LEAVE_DAYS = 365;

const describe = (firm: Firm, request: LeaveRecord): LeaveRequest => ({
  ...request,
  ...selfApprovalField(firm, request),
  employeeName: firm.namesById("staff").get(request.userId) ?? null,
});

const LEAVE_TYPE_NAMES: Record<LeaveType, string> = {
  casual: "casual leave",
  sick: "sick leave",
  earned: "earned leave",
  lwp: "leave without pay",
};

/** "28–30 Dec 2026" */
const dateRangeFormat = new Intl.DateTimeFormat("en-IN", {
  day: "numeric",
  month: "short",
  year: "numeric",
  timeZone: "UTC",
});

type LeavePeriod = Pick<LeaveRecord, "startDate" | "endDate" | "startTime">;

/** Counts the days of a leave that are in `year`. Weekends and holidays count too. */
function leaveDaysInYear(year: number, { startDate, endDate, startTime }: LeavePeriod): number {
  const first = [startDate, `${year}-01-01`].sort()[1];
  const last = [endDate, `${year}-12-31`].sort()[0];
  const days = leaveDays(first, last);
  return startTime ? days / 2 : days;
}

interface LeaveAccount {
  userId: string;
  leaveType: LeaveType;
  year: number;
}

function countLeaveDays(firm: Firm, { userId, leaveType, year }: LeaveAccount, status: LeaveStatus): number {
  return firm
    .list("leave", { userId, status })
    .filter((leave) => leave.leaveType === leaveType)
    .reduce((days, leave) => days + leaveDaysInYear(year, leave), 0);
}

function getBalance(firm: Firm, account: LeaveAccount): LeaveBalanceEntry {
  const { leaveType } = account;
  const allocated = getSetting(firm, "leave_policy")[leaveType];
  const used = countLeaveDays(firm, account, "approved");
  // Leave without pay has no limit, so it has no remaining days either.
  const remaining = leaveType === "lwp" ? 0 : Math.max(0, allocated - used);
  return { leaveType, allocated, used, remaining };
}

const yearOf = (day: string) => Number(day.slice(0, 4));

/** Refuses paid leave beyond the balance. Pending requests count as used. */
function checkBalance(
  firm: Firm,
  { userId, leaveType }: Omit<LeaveAccount, "year">,
  period: LeavePeriod,
): void {
  if (leaveType === "lwp") return;
  for (let year = yearOf(period.startDate); year <= yearOf(period.endDate); year++) {
    const account = { userId, leaveType, year };
    const remainingDays = Math.max(
      0,
      getBalance(firm, account).remaining - countLeaveDays(firm, account, "pending"),
    );
    if (leaveDaysInYear(year, period) <= remainingDays) continue;
    throw new Refusal(
      "validation_failed",
      `You have ${remainingDays} day(s) of ${LEAVE_TYPE_NAMES[leaveType]} left in ${year}.`,
    );
  }
}

const compareNewestFirst = (one: LeaveRecord, other: LeaveRecord) =>
  other.createdAt.localeCompare(one.createdAt);

function decideOnRequest(
  request: StaffRequest,
  { id, userId, leaveType, startDate, endDate }: LeaveRecord,
  decision: Partial<LeaveRecord> & { status: "approved" | "rejected" },
): LeaveRequest {
  const { firm, caller, live } = request;
  const { status } = decision;
  const decided = firm.edit("leave", id, decision, {
    happened: status,
    summary: `${status} the leave request of ${firm.nameOf("staff", userId)}`,
  });
  if (userId !== caller.id && getSetting(firm, "notification_chat").leaveToUser) {
    const days = dateRangeFormat.formatRange(new Date(startDate), new Date(endDate));
    live.sendNotification([userId], {
      kind: "leave.decided",
      title: `Leave ${status}`,
      body: `${caller.displayName} ${status} your ${LEAVE_TYPE_NAMES[leaveType]} of ${days}.`,
      target: { kind: "home" },
    });
  }
  return describe(firm, decided);
}

export const leave = defineHandlers<typeof leaveOperations>({
  "leave.create": {
    right: "anyStaff",
    run: ({ firm, caller }, { leaveType, startDate, endDate, startTime, reason = null }) => {
      if (endDate < startDate) refuseField("endDate", "The last day can't be before the first.");
      const isHalfDay = startTime !== undefined && startDate === endDate;
      const period = { startDate, endDate, startTime: isHalfDay ? startTime : null };
      const days = isHalfDay ? 0.5 : leaveDays(startDate, endDate);
      if (days > MAX_LEAVE_DAYS)
        refuseField("endDate", "You can request at most one year of leave at a time.");
      const userId = caller.id;
      const other = firm
        .list("leave", { userId, status: new Set<LeaveStatus>(["pending", "approved"]) }, [startDate, "9999"])
        .find((leave) => leave.startDate <= endDate);
      if (other) {
        const overlapText = dateRangeFormat.formatRange(new Date(other.startDate), new Date(other.endDate));
        refuseField("startDate", `You have already requested leave for ${overlapText}.`);
      }
      checkBalance(firm, { userId, leaveType }, period);
      const undecided = { approvedBy: null, approvedAt: null, rejectionReason: null };
      const request = {
        ...undecided,
        ...period,
        userId,
        leaveType,
        days,
        reason,
        status: "pending" as const,
      };
      return describe(firm, firm.add("leave", request));
    },
  },
  "leave.approve": {
    right: "attendanceLeave:approve",
    run: (request, { id }) => {
      const { caller, clock } = request;
      const approval = { status: "approved", approvedBy: caller.id, approvedAt: clock.now() } as const;
      return decideOnRequest(request, getPendingRequestOrThrow(request, "leave", id), approval);
    },
  },
  "leave.reject": {
    right: "attendanceLeave:approve",
    run: (request, { id, reason = null }) =>
      decideOnRequest(request, getPendingRequestOrThrow(request, "leave", id), {
        status: "rejected",
        rejectionReason: reason,
      }),
  },
  "leave.cancel": {
    right: "anyStaff",
    run: ({ firm }, { id }) => {
      const { status } = firm.getOrThrow("leave", id);
      if (status === "rejected" || status === "cancelled") {
        throw new Refusal("conflict", `This request is already ${status}.`);
      }
      const logDetails = { happened: "cancelled", summary: "withdrew a leave request" };
      return describe(firm, firm.edit("leave", id, { status: "cancelled" }, logDetails));
    },
  },
  "leave.list": {
    right: "anyStaff",
    run: ({ firm }, { id: userId, status }) => {
      const requests = firm.list("leave", { userId, status }).sort(compareNewestFirst);
      return { items: requests.map((request) => describe(firm, request)) };
    },
  },
  "leave.balances": {
    right: "anyStaff",
    run: (request, { id, year = yearOf(request.clock.attendanceDay()) }) => {
      const { firm } = request;
      const { id: userId } = getVisibleMemberOrThrow(firm, id ?? request.caller.id);
      return { year, balances: leaveTypes.map((leaveType) => getBalance(firm, { userId, leaveType, year })) };
    },
  },
});
