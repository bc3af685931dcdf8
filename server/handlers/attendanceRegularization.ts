import { defineHandlers, type MemberRequest } from "@server/api/defineHandlers";
import {
  findAttendanceDay,
  isPunchInNextMorning,
  memberShift,
  newAttendanceDay,
  punchInFields,
} from "@server/business/attendanceDays";
import { getPendingRequestOrThrow, selfApprovalField } from "@server/business/requests";
import type { Firm } from "@server/store/firm";
import { refuseField } from "@server/store/refusal";
import type { RegularizationRecord } from "@server/store/tables/attendance";
import type {
  AttendanceRegularization,
  attendanceRegularizationOperations,
} from "@/contract/attendanceRegularization";
import { runsPastMidnight } from "@/contract/shifts";

const HOUR_MS = 60 * 60 * 1000;
const DAY_MS = 24 * HOUR_MS;

const describe = (firm: Firm, request: RegularizationRecord): AttendanceRegularization => ({
  ...request,
  ...selfApprovalField(firm, request),
  employeeName: firm.namesById("staff").get(request.userId) ?? null,
});

type Correction = Pick<RegularizationRecord, "userId" | "date" | "requestedClockIn" | "requestedClockOut">;

/** What changes in the member's day, once it makes sense beside the punch that stays as it is. */
function punchesOf(firm: Firm, { userId, date, requestedClockIn, requestedClockOut }: Correction) {
  const stored = findAttendanceDay(firm, userId, date);
  const shift = memberShift(firm, firm.getIncludingDeleted("staff", userId)!);
  // Both times were typed for the day on which the shift began.
  const isLateComer = requestedClockIn && shift && isPunchInNextMorning(requestedClockIn, date, shift);
  const asked = {
    ...(requestedClockIn && { clockIn: later(requestedClockIn, isLateComer ? DAY_MS : 0) }),
    ...(requestedClockOut && { clockOut: later(requestedClockOut, 0) }),
  };
  const { clockIn, clockOut } = { ...stored, ...asked };
  if (!clockIn || !clockOut || clockIn < clockOut) return asked;
  if (!asked.clockOut || !shift || !runsPastMidnight(shift)) {
    refuseField("requestedClockOut", "The punch-out must come after the punch-in.");
  }
  return { ...asked, clockOut: later(clockOut, DAY_MS) };
}

const later = (instant: string, byMs: number) => new Date(Date.parse(instant) + byMs).toISOString();

/** Whether a clock may have shown the time on that day: the earliest are 14 hours ahead of UTC. */
const isOn = (date: string, instant: string | null) =>
  !instant || Math.abs(Date.parse(instant) - Date.parse(`${date}T12:00Z`)) <= 26 * HOUR_MS;

function decide(
  request: MemberRequest,
  { id, userId, date }: RegularizationRecord,
  decision: Pick<RegularizationRecord, "status" | "reviewNote">,
) {
  const { firm, caller, clock } = request;
  const review = { ...decision, reviewedBy: caller.id, reviewedAt: clock.now() };
  const { status: happened } = review;
  const told = {
    happened,
    summary: `${happened} the correction of ${firm.nameOf("staff", userId)}'s attendance on ${date}`,
  };
  return describe(firm, firm.edit("attendanceRegularization", id, review, told));
}

export const attendanceRegularization = defineHandlers<typeof attendanceRegularizationOperations>({
  "attendanceRegularization.create": {
    right: "member",
    run: ({ firm, caller, clock }, { date, requestedClockIn = null, requestedClockOut = null, reason }) => {
      if (!requestedClockIn && !requestedClockOut) {
        refuseField("requestedClockIn", "Provide the clock-in time, the clock-out time, or both.");
      }
      if (date > clock.attendanceDay()) refuseField("date", "This day is still to come.");
      const userId = caller.id;
      const asked = punchesOf(firm, { userId, date, requestedClockIn, requestedClockOut });
      const { clockIn = null, clockOut = null } = asked;
      const now = clock.now();
      if ((clockIn ?? "") > now) refuseField("requestedClockIn", "This time is still to come.");
      if ((clockOut ?? "") > now) refuseField("requestedClockOut", "This time is still to come.");
      if (!isOn(date, requestedClockIn)) refuseField("requestedClockIn", "This time is of another day.");
      if (!isOn(date, requestedClockOut)) refuseField("requestedClockOut", "This time is of another day.");
      const request = firm.add("attendanceRegularization", {
        userId,
        date,
        requestedClockIn: clockIn,
        requestedClockOut: clockOut,
        reason,
        status: "pending",
        reviewedBy: null,
        reviewedAt: null,
        reviewNote: null,
      });
      return describe(firm, request);
    },
  },
  "attendanceRegularization.approve": {
    right: "attendanceLeave:approve",
    run: (request, { id }) => {
      const { firm } = request;
      return firm.runInTransaction(() => {
        const correction = getPendingRequestOrThrow(request, "attendanceRegularization", id);
        const { userId, date } = correction;
        // What an administrator set before gives way to what he approves now.
        const asked = punchesOf(firm, correction);
        const changes = {
          ...asked,
          ...(asked.clockIn &&
            punchInFields(firm, firm.getIncludingDeleted("staff", userId)!, asked.clockIn)),
          status: null,
        };
        const day = findAttendanceDay(firm, userId, date);
        if (day) firm.edit("attendance", day.id, changes);
        else firm.add("attendance", { ...newAttendanceDay(userId, date, "self"), ...changes });
        return decide(request, correction, { status: "approved", reviewNote: null });
      });
    },
  },
  "attendanceRegularization.reject": {
    right: "attendanceLeave:approve",
    run: (request, { id, reason = null }) =>
      decide(request, getPendingRequestOrThrow(request, "attendanceRegularization", id), {
        status: "rejected",
        reviewNote: reason,
      }),
  },
  "attendanceRegularization.list": {
    right: "member",
    run: ({ firm }, { id: userId, status }) => {
      const found = firm.list("attendanceRegularization", { userId, status });
      return { items: found.map((request) => describe(firm, request)) };
    },
  },
});
