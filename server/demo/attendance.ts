import { randomUUID } from "node:crypto";
import { newAttendanceDay, punchInFields } from "@server/business/attendanceDays";
import { punchLocation } from "@server/business/punchLocation";
import type { OfficeLocation } from "@/contract/constants/settings";
import type { Demo } from "./demoFirm";
import { holidaysOf, isWorkingDay } from "./holidays";
import { OWNER } from "./staff";
import { DAYS_OF_TIMESHEET } from "./timesheet";

const OFFICE: OfficeLocation = {
  lat: 12.9857,
  lng: 77.6057,
  address: "Shivaji Nagar, Bengaluru, Karnataka 560001",
  radiusMeters: 300,
};
const AT_HOME = { lat: 12.9698, lng: 77.7499 };

const MINUTE_MS = 60_000;
const FORGETFUL = "Arjun Nair";

/** Punches around the time that everybody logged, and those of this morning. The owner comes when he signs in. */
export function fillAttendance({ context, records, member, as, day, at }: Demo): void {
  const now = context.clock.now();
  const year = Number(day(0).slice(0, 4));
  const holidays = [year - 1, year, year + 1]
    .flatMap(holidaysOf)
    .filter(({ date }) => day(-DAYS_OF_TIMESHEET) <= date && date < day(300));
  const settings = { office_location: OFFICE, holidays };
  for (const [key, value] of Object.entries(settings)) {
    if (!records.find("settings", { key })) {
      records.write("settings", { id: randomUUID(), key, userId: null, value });
    }
  }

  const daysBack = [1, 2, 3, 4].find((days) => isWorkingDay(day(-days)))!;
  const lastWorkingDay = day(-daysBack);
  const away = new Set(
    records
      .list("leave", { status: "approved" }, [day(0), "9999"])
      .flatMap(({ startDate, userId }) => (startDate <= day(0) ? userId : [])),
  );
  for (const [number, person] of records.list("staff").entries()) {
    const { id: userId, displayName } = person;
    const worked = new Map<string, { from: string; to: string | null }>();
    for (const { date, startTime, endTime } of records.list("timesheet", { userId })) {
      const { from, to } = worked.get(date) ?? { from: startTime, to: endTime };
      worked.set(date, {
        from: [from, startTime].sort()[0],
        to: [to ?? endTime, endTime].sort()[1],
      });
    }
    if (displayName !== OWNER.name && !away.has(userId) && isWorkingDay(day(0))) {
      worked.set(day(0), { from: number % 6 === 2 ? "10:30" : "09:45", to: null });
    }
    for (const [date, { from, to }] of worked) {
      const turn = number * 7 + Number(date.slice(-2)) * 5;
      const punch = (time: string, minutes: number) =>
        new Date(Date.parse(`${date}T${time}:00+05:30`) + minutes * MINUTE_MS).toISOString();
      const clockIn = punch(from, -(turn % 24) - 1);
      if (clockIn > now) continue;
      const place = punchLocation(turn % 6 === 0 ? AT_HOME : OFFICE, OFFICE);
      const hasForgotten = displayName === FORGETFUL && date === lastWorkingDay;
      records.write("attendance", {
        ...newAttendanceDay(userId, date, "self"),
        id: randomUUID(),
        ...punchInFields(records, person, clockIn),
        clockInGeo: place,
        ...(to && !hasForgotten && { clockOut: punch(to, turn % 17), clockOutGeo: place }),
      });
    }
  }
  as(FORGETFUL, at(-daysBack, "21:05")).add("attendanceRegularization", {
    userId: member(FORGETFUL).id,
    date: lastWorkingDay,
    requestedClockIn: null,
    requestedClockOut: at(-daysBack, "18:30"),
    reason: "Forgot to punch out",
    status: "pending",
    reviewedBy: null,
    reviewedAt: null,
    reviewNote: null,
  });
}
