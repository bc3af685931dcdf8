import { dayAfter } from "@server/store/clock";
import type { Firm, UnrestrictedFirm } from "@server/store/firm";
import { initialsOf } from "@server/store/identifiers";
import { Refusal } from "@server/store/refusal";
import { createWeeklyOffFinder, getSetting } from "@server/store/settings";
import type { AttendanceDay } from "@server/store/tables/attendance";
import type { LeaveRecord } from "@server/store/tables/leave";
import type { StaffMember } from "@server/store/tables/team";
import type { AttendanceRecord, AttendanceRosterRow } from "@/contract/attendance";
import type { AttendanceStatus } from "@/contract/constants/attendance";
import type { Shift } from "@/contract/constants/settings";
import { applyBusinessHours, minuteOfDay, resolveShift, runsPastMidnight } from "@/contract/shifts";
import { toIndianTime } from "@/rules/calendar/indianTime";
import { groupBy } from "@/rules/groupBy";

const DAY_MINUTES = 24 * 60;
const MAX_ATTENDANCE_DAYS = 366;
/** How early somebody can punch in for a shift. An even earlier punch-in counts as late for the shift before. */
const MAX_EARLY_MINUTES = 6 * 60;

export const memberShift = (firm: Firm, { employee }: StaffMember): Shift | undefined =>
  resolveShift(
    applyBusinessHours(getSetting(firm, "shifts"), getSetting(firm, "business_hours")),
    employee?.shift,
  );

/** Whether a punch-in came after the shift's grace period. For a night shift, the punch-in may be after midnight. */
export function isLate(clockIn: string, { startTime, graceMinutes }: Shift): boolean {
  const minutesSinceStart = minuteOfDay(toIndianTime(clockIn).time) - minuteOfDay(startTime);
  const minutesLate =
    ((minutesSinceStart + MAX_EARLY_MINUTES + DAY_MINUTES) % DAY_MINUTES) - MAX_EARLY_MINUTES;
  return minutesLate > graceMinutes;
}

/** The fields to store for a punch-in. A later change of the shift doesn't change the stored `isLate`. */
export const punchInFields = (firm: Firm, member: StaffMember, clockIn: string | null) => ({
  clockIn,
  isLate: isLateForShift(memberShift(firm, member), clockIn),
});

const isLateForShift = (shift: Shift | undefined, clockIn: string | null) =>
  shift !== undefined && clockIn !== null && isLate(clockIn, shift);

/**
 * Whether a punch-in time that was entered for `date` is really on the next morning, during the night shift that
 * started on `date`.
 */
export function isPunchInNextMorning(clockIn: string, date: string, shift: Shift): boolean {
  const { day, time } = toIndianTime(clockIn);
  return (
    day === date &&
    runsPastMidnight(shift) &&
    minuteOfDay(time) < minuteOfDay(shift.startTime) - MAX_EARLY_MINUTES
  );
}

interface DayOffReasons {
  /** The approved leave that covers the day. */
  leave?: Pick<LeaveRecord, "days">;
  /** Why the firm is closed that day. Undefined on a working day. */
  dayOff?: "holiday" | "weekend";
}

export function attendanceStatus(
  stored: Pick<AttendanceDay, "status" | "clockIn" | "isLate"> | undefined,
  { leave, dayOff }: DayOffReasons,
): AttendanceStatus {
  if (stored?.status) return stored.status;
  if (leave?.days === 0.5) return "half_day";
  const absenceReason = leave ? "on_leave" : dayOff;
  if (!stored?.clockIn) return absenceReason ?? "absent";
  return !absenceReason && stored.isLate ? "late" : "present";
}

const NO_PUNCHES = { clockIn: null, clockOut: null, note: null, clockInGeo: null, clockOutGeo: null };

export const newAttendanceDay = (
  userId: string,
  date: string,
  source: AttendanceDay["source"],
): Omit<AttendanceDay, "id"> => ({ ...NO_PUNCHES, userId, date, source, status: null, isLate: false });

/** Sets `isLate` on attendance days that were stored before this field existed, using today's shifts. */
export function addMissingLateness(records: UnrestrictedFirm): void {
  // If the oldest day has `isLate`, all days have it.
  if (records.find("attendance", {})?.isLate !== undefined) return;
  const shifts = new Map(records.list("staff").map((member) => [member.id, memberShift(records, member)]));
  for (const day of records.list("attendance")) {
    records.write("attendance", { ...day, isLate: isLateForShift(shifts.get(day.userId), day.clockIn) });
  }
}

export const findAttendanceDay = (firm: Firm, userId: string, date: string): AttendanceDay | undefined =>
  firm.list("attendance", { userId }, [date, date])[0];

export const employeeNameAndInitials = ({ displayName }: StaffMember) => ({
  employeeName: displayName,
  initials: initialsOf(displayName),
});

/** All members whose attendance the caller may see, or only the one with this id. */
export function listVisibleMembers(firm: Firm, id?: string): StaffMember[] {
  const people = firm.staffWithVisibleRecords("attendance");
  if (id === undefined) return firm.list("staff", people === "all" ? {} : { id: people });
  return people === "all" || people.has(id) ? firm.list("staff", { id: new Set([id]) }) : [];
}

export function getVisibleMemberOrThrow(firm: Firm, id: string): StaffMember {
  const [member] = listVisibleMembers(firm, id);
  if (!member) throw new Refusal("not_found", "This person's attendance isn't visible to you.");
  return member;
}

interface AttendancePeriod {
  from: string;
  to: string;
  today: string;
}

/**
 * One row per member and day, up to today, sorted by day and name. Days before a member joined or was added to Kavlo
 * are left out, unless they have a stored record or a leave. After the day on which a member was deactivated, only days
 * with a stored record are included.
 */
export function buildAttendanceRows(
  firm: Firm,
  members: readonly StaffMember[],
  { from, to, today }: AttendancePeriod,
): AttendanceRosterRow[] {
  if (dayAfter(from, MAX_ATTENDANCE_DAYS) <= to) {
    throw new Refusal(
      "validation_failed",
      "You can see at most one year of attendance at a time. Choose a shorter period.",
    );
  }
  const memberFilter = members.length === 1 ? { userId: members[0].id } : {};
  const storedDays = new Map(
    firm.list("attendance", memberFilter, [from, to]).map((day) => [`${day.date} ${day.userId}`, day]),
  );
  const leaves = new Map<string, LeaveRecord[]>();
  for (const leave of firm.unrestricted.list("leave", { ...memberFilter, status: "approved" }, [
    from,
    "9999",
  ])) {
    leaves.set(leave.userId, [...(leaves.get(leave.userId) ?? []), leave]);
  }
  const holidays = new Set(getSetting(firm, "holidays").map(({ date }) => date));
  const weeklyOffsOn = createWeeklyOffFinder(firm);
  const departures = groupBy(
    firm.unrestricted.getStaffDepartures(members.map(({ id }) => id)),
    ({ userId }) => userId,
  );
  const people = members.map((member) => ({
    userId: member.id,
    names: employeeNameAndInitials(member),
    firstDay: [member.employee?.joiningDate ?? "", member.createdAt.slice(0, 10)].sort()[1],
    hasLeft: (date: string) =>
      departures
        .get(member.id)
        ?.some(({ leftOn, returnedOn }) => leftOn < date && (returnedOn === null || date < returnedOn)),
  }));

  const rows: AttendanceRosterRow[] = [];
  for (let date = from; date <= to && date <= today; date = dayAfter(date)) {
    const weekend = weeklyOffsOn(date).has(new Date(date).getUTCDay()) ? "weekend" : undefined;
    const dayOff = holidays.has(date) ? "holiday" : weekend;
    for (const { userId, names, firstDay, hasLeft } of people) {
      const day = storedDays.get(`${date} ${userId}`);
      const leave = leaves
        .get(userId)
        ?.find(({ startDate, endDate }) => startDate <= date && date <= endDate);
      if (!day && (hasLeft(date) || !(firstDay <= date || leave))) continue;
      const status = attendanceStatus(day, { leave, dayOff });
      const { isLate: _, ...shown } = day ?? { ...NO_PUNCHES, isLate: false };
      rows.push({ id: null, source: null, ...shown, userId, date, status, ...names });
    }
  }
  return rows;
}

/** Converts a stored day to the row that the member sees. */
export function describeAttendanceDay(
  firm: Firm,
  member: StaffMember,
  { date }: AttendanceDay,
): AttendanceRecord {
  const days = { from: date, to: date, today: date };
  const [{ employeeName, initials, ...record }] = buildAttendanceRows(firm, [member], days);
  return record;
}
