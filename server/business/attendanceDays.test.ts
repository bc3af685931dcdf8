import { expect, test } from "vitest";
import type { Shift } from "@/contract/constants/settings";
import { attendanceStatus, isLate } from "./attendanceDays";

const createShift = (startTime: string, endTime: string): Shift => ({
  id: "any",
  name: "Any",
  startTime,
  endTime,
  graceMinutes: 15,
  isDefault: true,
});
const DAY = createShift("09:30", "18:30");
const NIGHT = createShift("22:00", "06:00");

test.each([
  ["05:40", DAY, false],
  ["09:45:59", DAY, false],
  ["09:46", DAY, true],
  ["21:00", DAY, true],
  ["18:30", NIGHT, false],
  ["22:15", NIGHT, false],
  ["00:10", NIGHT, true],
])("a punch-in at %s is late for the shift %o: %s", (time, shift, expected) => {
  expect(isLate(new Date(`2027-01-05T${time}+05:30`).toISOString(), shift)).toBe(expected);
});

const late = { status: null, clockIn: "2027-01-05T06:00:00.000Z", isLate: true };
const unpunched = { status: null, clockIn: null, isLate: false };
const [fullLeave, halfLeave] = [{ days: 3 }, { days: 0.5 }];
test.each([
  ["absent", undefined, {}],
  ["absent", unpunched, {}],
  ["late", late, {}],
  ["holiday", undefined, { dayOff: "holiday" }],
  ["on_leave", undefined, { dayOff: "weekend", leave: fullLeave }],
  ["present", late, { dayOff: "weekend" }],
  ["present", late, { leave: fullLeave }],
  ["half_day", late, { leave: halfLeave }],
  ["half_day", undefined, { leave: halfLeave }],
  ["holiday", { ...late, status: "holiday" }, { leave: halfLeave }],
] as const)(
  "the status is %s for the stored attendance %o and the circumstances %o",
  (expected, stored, circumstances) => {
    expect(attendanceStatus(stored, circumstances)).toBe(expected);
  },
);
