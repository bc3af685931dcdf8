import { defineHandlers, type StaffRequest } from "@server/api/defineHandlers";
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

/**
 * Returns the punches that the correction changes. Refuses a punch-out that isn't after the punch-in, even if one of
 * them is the stored one. For a night shift, a time after midnight is moved to the next day.
 */
function resolvePunches(firm: Firm, { userId, date, requestedClockIn, requestedClockOut }: Correction) {
  const stored = findAttendanceDay(firm, userId, date);
  const shift = memberShift(firm, firm.getIncludingDeleted("staff", userId)!);
  // Users enter both times for the day on which their shift starts.
  const isNextMorning = requestedClockIn && shift && isPunchInNextMorning(requestedClockIn, date, shift);
  const requestedPunches = {
    ...(requestedClockIn && { clockIn: addMs(requestedClockIn, isNextMorning ? DAY_MS : 0) }),
    ...(requestedClockOut && { clockOut: addMs(requestedClockOut, 0) }),
  };
  const { clockIn, clockOut } = { ...stored, ...requestedPunches };
  if (!clockIn || !clockOut || clockIn < clockOut) return requestedPunches;
  if (!requestedPunches.clockOut || !shift || !runsPastMidnight(shift)) {
    refuseField("requestedClockOut", "The punch-out must come after the punch-in.");
  }
  return { ...requestedPunches, clockOut: addMs(clockOut, DAY_MS) };
}

const addMs = (timestamp: string, byMs: number) => new Date(Date.parse(timestamp) + byMs).toISOString();

/**
 * Whether a timestamp is on this date in at least one time zone. The earliest time zone is 14 hours ahead of UTC, so
 * there the date begins 26 hours before 12:00 UTC.
 */
const canBeOnDate = (date: string, timestamp: string | null) =>
  !timestamp || Math.abs(Date.parse(timestamp) - Date.parse(`${date}T12:00Z`)) <= 26 * HOUR_MS;

function saveDecision(
  request: StaffRequest,
  { id, userId, date }: RegularizationRecord,
  decision: Pick<RegularizationRecord, "status" | "reviewNote">,
) {
  const { firm, caller, clock } = request;
  const review = { ...decision, reviewedBy: caller.id, reviewedAt: clock.now() };
  const { status: happened } = review;
  const logDetails = {
    happened,
    summary: `${happened} the correction of ${firm.nameOf("staff", userId)}'s attendance on ${date}`,
  };
  return describe(firm, firm.edit("attendanceRegularization", id, review, logDetails));
}

export const attendanceRegularization = defineHandlers<typeof attendanceRegularizationOperations>({
  "attendanceRegularization.create": {
    right: "anyStaff",
    run: ({ firm, caller, clock }, { date, requestedClockIn = null, requestedClockOut = null, reason }) => {
      if (!requestedClockIn && !requestedClockOut) {
        refuseField("requestedClockIn", "Provide the clock-in time, the clock-out time, or both.");
      }
      if (date > clock.attendanceDay())
        refuseField("date", "This day is in the future. Choose an earlier day.");
      const userId = caller.id;
      const requestedPunches = resolvePunches(firm, { userId, date, requestedClockIn, requestedClockOut });
      const { clockIn = null, clockOut = null } = requestedPunches;
      const now = clock.now();
      if ((clockIn ?? "") > now)
        refuseField("requestedClockIn", "This time is in the future. Enter an earlier time.");
      if ((clockOut ?? "") > now)
        refuseField("requestedClockOut", "This time is in the future. Enter an earlier time.");
      if (!canBeOnDate(date, requestedClockIn))
        refuseField("requestedClockIn", "This time isn't on the chosen day.");
      if (!canBeOnDate(date, requestedClockOut))
        refuseField("requestedClockOut", "This time isn't on the chosen day.");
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
        // The approved times determine the day's status again, even if an administrator has set another one before.
        const requestedPunches = resolvePunches(firm, correction);
        const changes = {
          ...requestedPunches,
          ...(requestedPunches.clockIn &&
            punchInFields(firm, firm.getIncludingDeleted("staff", userId)!, requestedPunches.clockIn)),
          status: null,
        };
        const day = findAttendanceDay(firm, userId, date);
        if (day) firm.edit("attendance", day.id, changes);
        else firm.add("attendance", { ...newAttendanceDay(userId, date, "self"), ...changes });
        return saveDecision(request, correction, { status: "approved", reviewNote: null });
      });
    },
  },
  "attendanceRegularization.reject": {
    right: "attendanceLeave:approve",
    run: (request, { id, reason = null }) =>
      saveDecision(request, getPendingRequestOrThrow(request, "attendanceRegularization", id), {
        status: "rejected",
        reviewNote: reason,
      }),
  },
  "attendanceRegularization.list": {
    right: "anyStaff",
    run: ({ firm }, { id: userId, status }) => {
      const requests = firm.list("attendanceRegularization", { userId, status });
      return { items: requests.map((request) => describe(firm, request)) };
    },
  },
});
