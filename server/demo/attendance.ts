import { randomUUID } from "node:crypto";
import { newAttendanceDay, punchInFields } from "@server/business/attendanceDays";
import { punchLocation } from "@server/business/punchLocation";
import type { OfficeLocation } from "@/contract/constants/settings";
import type { DemoFirm } from "./demoFirm";
import { isWorkingDay, listHolidays } from "./holidays";
import { OWNER } from "./staff";
import { TIMESHEET_HISTORY_DAYS } from "./timesheet";

const OFFICE_LOCATION: OfficeLocation = {
  lat: 12.9857,
  lng: 77.6057,
  address: "Shivaji Nagar, Bengaluru, Karnataka 560001",
  radiusMeters: 300,
};
const HOME_LOCATION = { lat: 12.9698, lng: 77.7499 };

const MINUTE_MS = 60_000;
const STAFF_WITHOUT_PUNCH_OUT = "Arjun Nair";

/**
 * Creates punches that match the timesheet, and punches of this morning. The owner has none today, because
 * developers sign in as the owner and can punch in themselves.
 */
export function fillAttendance({
  context,
  records,
  getStaffMember,
  recordsAs,
  dayFromToday,
  timestampAt,
}: DemoFirm): void {
  const now = context.clock.now();
  const year = Number(dayFromToday(0).slice(0, 4));
  const holidays = [year - 1, year, year + 1]
    .flatMap(listHolidays)
    .filter(({ date }) => dayFromToday(-TIMESHEET_HISTORY_DAYS) <= date && date < dayFromToday(300));
  const settings = { office_location: OFFICE_LOCATION, holidays };
  for (const [key, value] of Object.entries(settings)) {
    if (!records.find("settings", { key })) {
      records.write("settings", { id: randomUUID(), key, userId: null, value });
    }
  }

  const daysSinceLastWorkingDay = [1, 2, 3, 4].find((days) => isWorkingDay(dayFromToday(-days)))!;
  const lastWorkingDay = dayFromToday(-daysSinceLastWorkingDay);
  const absentIds = new Set(
    records
      .list("leave", { status: "approved" }, [dayFromToday(0), "9999"])
      .flatMap(({ startDate, userId }) => (startDate <= dayFromToday(0) ? userId : [])),
  );
  for (const [staffIndex, staffMember] of records.list("staff").entries()) {
    const { id: userId, displayName } = staffMember;
    const workingHours = new Map<string, { from: string; to: string | null }>();
    for (const { date, startTime, endTime } of records.list("timesheet", { userId })) {
      const { from, to } = workingHours.get(date) ?? { from: startTime, to: endTime };
      workingHours.set(date, {
        from: [from, startTime].sort()[0],
        to: [to ?? endTime, endTime].sort()[1],
      });
    }
    if (displayName !== OWNER.name && !absentIds.has(userId) && isWorkingDay(dayFromToday(0))) {
      workingHours.set(dayFromToday(0), { from: staffIndex % 6 === 2 ? "10:30" : "09:45", to: null });
    }
    for (const [date, { from, to }] of workingHours) {
      const variation = staffIndex * 7 + Number(date.slice(-2)) * 5;
      const punchTimestamp = (time: string, minutes: number) =>
        new Date(Date.parse(`${date}T${time}:00+05:30`) + minutes * MINUTE_MS).toISOString();
      const clockIn = punchTimestamp(from, -(variation % 24) - 1);
      if (clockIn > now) continue;
      const geo = punchLocation(variation % 6 === 0 ? HOME_LOCATION : OFFICE_LOCATION, OFFICE_LOCATION);
      const hasForgottenPunchOut = displayName === STAFF_WITHOUT_PUNCH_OUT && date === lastWorkingDay;
      records.write("attendance", {
        ...newAttendanceDay(userId, date, "self"),
        id: randomUUID(),
        ...punchInFields(records, staffMember, clockIn),
        clockInGeo: geo,
        ...(to &&
          !hasForgottenPunchOut && { clockOut: punchTimestamp(to, variation % 17), clockOutGeo: geo }),
      });
    }
  }
  recordsAs(STAFF_WITHOUT_PUNCH_OUT, timestampAt(-daysSinceLastWorkingDay, "21:05")).add(
    "attendanceRegularization",
    {
      userId: getStaffMember(STAFF_WITHOUT_PUNCH_OUT).id,
      date: lastWorkingDay,
      requestedClockIn: null,
      requestedClockOut: timestampAt(-daysSinceLastWorkingDay, "18:30"),
      reason: "Forgot to punch out",
      status: "pending",
      reviewedBy: null,
      reviewedAt: null,
      reviewNote: null,
    },
  );
}
