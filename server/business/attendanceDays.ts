import { maySignIn } from "@server/door/rights";
import { dayAfter } from "@server/store/clock";
import type { Firm, WholeFirm } from "@server/store/firm";
import { initialsOf } from "@server/store/identifiers";
import { Refusal } from "@server/store/refusal";
import { settingOf, weeklyOffsOf } from "@server/store/settings";
import type { AttendanceDay } from "@server/store/tables/attendance";
import type { LeaveRecord } from "@server/store/tables/leave";
import type { Staff } from "@server/store/tables/team";
import type { AttendanceRecord, AttendanceRosterRow } from "@/contract/attendance";
import type { AttendanceStatus } from "@/contract/choices/attendance";
import type { Shift } from "@/contract/choices/settings";
import { minuteOfDay, resolveShift, runsPastMidnight, shiftsOf } from "@/contract/shifts";
import { inIndia } from "@/rules/calendar/indianTime";

const DAY_MINUTES = 24 * 60;
const MOST_DAYS = 366;
/** Who comes earlier than this before his shift is very late for the one before. */
const EARLIEST_MINUTES = 6 * 60;

export const shiftOf = (firm: Firm, { employee }: Staff): Shift | undefined =>
  resolveShift(shiftsOf(settingOf(firm, "shifts"), settingOf(firm, "business_hours")), employee?.shift);

/** Whether somebody came after his shift's grace was over. His punch may lie on the day after the shift began. */
export function isLate(clockIn: string, { startTime, graceMinutes }: Shift): boolean {
  const sinceStart = minuteOfDay(inIndia(clockIn).time) - minuteOfDay(startTime);
  const late = ((sinceStart + EARLIEST_MINUTES + DAY_MINUTES) % DAY_MINUTES) - EARLIEST_MINUTES;
  return late > graceMinutes;
}

/** A punch-in, and whether it was late. A shift that changes afterwards judges nobody anew. */
export const punchIn = (firm: Firm, member: Staff, clockIn: string | null) => ({
  clockIn,
  isLate: isLateFor(shiftOf(firm, member), clockIn),
});

const isLateFor = (shift: Shift | undefined, clockIn: string | null) =>
  shift !== undefined && clockIn !== null && isLate(clockIn, shift);

/** Whether who came at that time of a day came for the night shift which had begun on it, after midnight. */
export function isNextMorning(clockIn: string, date: string, shift: Shift): boolean {
  const { day, time } = inIndia(clockIn);
  return (
    day === date &&
    runsPastMidnight(shift) &&
    minuteOfDay(time) < minuteOfDay(shift.startTime) - EARLIEST_MINUTES
  );
}

interface Circumstances {
  /** The approved leave that covers the day. */
  leave?: Pick<LeaveRecord, "days">;
  /** Why the firm doesn't work that day. */
  dayOff?: "holiday" | "weekend";
}

export function statusOf(
  stored: Pick<AttendanceDay, "status" | "clockIn" | "isLate"> | undefined,
  { leave, dayOff }: Circumstances,
): AttendanceStatus {
  if (stored?.status) return stored.status;
  if (leave?.days === 0.5) return "half_day";
  const off = leave ? "on_leave" : dayOff;
  if (!stored?.clockIn) return off ?? "absent";
  return !off && stored.isLate ? "late" : "present";
}

const NO_PUNCHES = { clockIn: null, clockOut: null, note: null, clockInGeo: null, clockOutGeo: null };

/** A day before its first punch. */
export const newDay = (
  userId: string,
  date: string,
  source: AttendanceDay["source"],
): Omit<AttendanceDay, "id"> => ({ ...NO_PUNCHES, userId, date, source, status: null, isLate: false });

/** Punches from before lateness was kept with them are judged once, by the shifts of that moment. */
export function settleLateness(records: WholeFirm): void {
  // The oldest day tells for all.
  if (records.find("attendance", {})?.isLate !== undefined) return;
  const shifts = new Map(records.list("staff").map((member) => [member.id, shiftOf(records, member)]));
  for (const day of records.list("attendance")) {
    records.write("attendance", { ...day, isLate: isLateFor(shifts.get(day.userId), day.clockIn) });
  }
}

/** What is stored of a member's day. */
export const dayOf = (firm: Firm, userId: string, date: string): AttendanceDay | undefined =>
  firm.list("attendance", { userId }, [date, date])[0];

export const namesOf = ({ displayName }: Staff) => ({
  employeeName: displayName,
  initials: initialsOf(displayName),
});

/** The member who is asked for, or all whose attendance the caller may see. */
export function membersSeen(firm: Firm, id?: string): Staff[] {
  const people = firm.peopleSeen("attendance");
  if (id === undefined) return firm.list("staff", people === "all" ? {} : { id: people });
  return people === "all" || people.has(id) ? firm.list("staff", { id: new Set([id]) }) : [];
}

export function needMember(firm: Firm, id: string): Staff {
  const [member] = membersSeen(firm, id);
  if (!member) throw new Refusal("not_found", "This person isn't among those whose attendance you may see.");
  return member;
}

interface Days {
  from: string;
  to: string;
  today: string;
}

/**
 * A row for each day and member to today, by day and name. His days begin when he has joined and was entered here:
 * before, only those on which something was recorded.
 */
export function attendanceOf(
  firm: Firm,
  members: readonly Staff[],
  { from, to, today }: Days,
): AttendanceRosterRow[] {
  if (dayAfter(from, MOST_DAYS) <= to) {
    throw new Refusal("validation_failed", "Attendance is shown for a year at most. Choose fewer days.");
  }
  // One member's days are found by his id, everybody's by the day.
  const only = members.length === 1 ? { userId: members[0].id } : {};
  const stored = new Map(
    firm.list("attendance", only, [from, to]).map((day) => [`${day.date} ${day.userId}`, day]),
  );
  const leaves = new Map<string, LeaveRecord[]>();
  for (const leave of firm.whole.list("leave", { ...only, status: "approved" }, [from, "9999"])) {
    leaves.set(leave.userId, [...(leaves.get(leave.userId) ?? []), leave]);
  }
  const holidays = new Set(settingOf(firm, "holidays").map(({ date }) => date));
  const offsOn = weeklyOffsOf(firm);
  const people = members.map((member) => ({
    userId: member.id,
    names: namesOf(member),
    begins: [member.employee?.joiningDate ?? "", member.createdAt.slice(0, 10)].sort()[1],
    // Among others, whoever has left would be absent for ever.
    isExpected: maySignIn(member) || members.length === 1,
  }));

  const rows: AttendanceRosterRow[] = [];
  for (let date = from; date <= to && date <= today; date = dayAfter(date)) {
    const weekend = offsOn(date).has(new Date(date).getUTCDay()) ? "weekend" : undefined;
    const dayOff = holidays.has(date) ? "holiday" : weekend;
    for (const { userId, names, begins, isExpected } of people) {
      const day = stored.get(`${date} ${userId}`);
      const leave = leaves
        .get(userId)
        ?.find(({ startDate, endDate }) => startDate <= date && date <= endDate);
      if (!day && !(isExpected && (begins <= date || leave))) continue;
      const status = statusOf(day, { leave, dayOff });
      const { isLate: _, ...shown } = day ?? { ...NO_PUNCHES, isLate: false };
      rows.push({ id: null, source: null, ...shown, userId, date, status, ...names });
    }
  }
  return rows;
}

/** A stored day as its member's row reads. */
export function describeDay(firm: Firm, member: Staff, { date }: AttendanceDay): AttendanceRecord {
  const days = { from: date, to: date, today: date };
  const [{ employeeName, initials, ...record }] = attendanceOf(firm, [member], days);
  return record;
}
