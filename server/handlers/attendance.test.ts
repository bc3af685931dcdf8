import { addMissingLateness } from "@server/business/attendanceDays";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { OfficeLocation, Shift } from "@/contract/constants/settings";

const HOUR = 3600;
// Tuesday, half past nine in India.
const server = await startTestServer({ accessTokenSeconds: 30 * 24 * HOUR });
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Employee", "Bina Shah");
const leader = await server.hire(asha.user, "Manager", "Chetan Rao");
const firm = server.context.store.firm(asha.user.tenantId!, { id: null, now: server.context.clock.now });

const office: OfficeLocation = { lat: 12.98, lng: 77.6, address: "Shivaji Nagar", radiusMeters: 300 };
const NIGHT: Shift = {
  id: "night",
  name: "Night",
  startTime: "22:00",
  endTime: "06:00",
  graceMinutes: 15,
  isDefault: false,
};
const set = (key: string, value: unknown) => asha.call("settings.set", { key, scope: "tenant", value });
await set("office_location", office);
await set("shifts", [{ ...NIGHT, id: "day", startTime: "09:30", endTime: "18:30", isDefault: true }, NIGHT]);

const days = async (as: typeof asha.call, from: string, to = from, id?: string) =>
  (await as("attendance.list", { from, to, id })).items.map(
    ({ date, employeeName, status }) => `${date.slice(8)} ${employeeName} ${status}`,
  );

test("a day is punched in and out once, at the office or from home", async () => {
  await expect(bina.call("attendance.clockOut", {})).rejects.toThrow("You haven't punched in yet.");
  const come = await bina.call("attendance.clockIn", { lat: 12.981, lng: 77.6 });
  expect(come).toMatchObject({ date: "2027-01-05", status: "present", source: "self", clockOut: null });
  expect(come.clockInGeo).toMatchObject({
    workLocation: "office",
    address: "Shivaji Nagar",
    distanceMeters: 111,
  });
  await expect(bina.call("attendance.clockIn", {})).rejects.toThrow("already punched in");
  server.advanceClock(8 * HOUR);
  const { clockOutGeo } = await bina.call("attendance.clockOut", { lat: 13, lng: 77.6 });
  expect(clockOutGeo).toMatchObject({ workLocation: "home", address: null });
  await expect(bina.call("attendance.clockOut", {})).rejects.toThrow("already punched out");
  expect((await leader.call("attendance.clockIn", { lat: 13 })).clockInGeo).toBeNull();
});

test("everybody sees the days of those whom his rights cover, from joining to today", async () => {
  const all = ["05 Asha Rao absent", "05 Bina Shah present", "05 Chetan Rao late"];
  expect(await days(asha.call, "2027-01-03", "2027-01-09")).toEqual(all);
  expect(await days(bina.call, "2027-01-05")).toEqual(all.slice(1, 2));
  expect(await days(bina.call, "2027-01-05", undefined, asha.user.id)).toEqual([]);
  const former = await server.hire(asha.user, "Employee", "Deepa Nair");
  await asha.call("team.deactivate", { id: former.user.id });
  expect(await days(asha.call, "2027-01-05")).toEqual([...all, "05 Deepa Nair absent"]);
  const range = { from: "2027-01-01", to: "2027-01-05" };
  const sums = (await asha.call("attendance.summaryByRange", range)).items;
  expect(
    sums.map(({ employeeName, daysPresent, totalHours }) => [employeeName, daysPresent, totalHours]),
  ).toEqual([
    ["Asha Rao", 0, 0],
    ["Bina Shah", 1, 8],
    ["Chetan Rao", 1, 0],
  ]);
  const summary = (month: string) => asha.call("attendance.summary", { id: leader.user.id, month });
  expect(await summary("2027-01")).toMatchObject({ late: 1, present: 0, absent: 0 });
  await expect(summary("2027-13")).rejects.toThrow("validation_failed");
});

test("a night shift ends on the next day, and a forgotten punch-out doesn't bar the next morning", async () => {
  const member = firm.get("staff", bina.user.id)!;
  firm.write("staff", { ...member, employee: { ...member.employee!, shift: "night" } });
  // From half past five in the afternoon to ten at night of the next day.
  server.advanceClock(28.5 * HOUR);
  expect(await bina.call("attendance.clockIn", {})).toMatchObject({ date: "2027-01-06", status: "present" });
  server.advanceClock(8 * HOUR);
  expect(await bina.call("attendance.clockOut", {})).toMatchObject({ date: "2027-01-06" });
  // Chetan punched in on Tuesday afternoon and never out.
  await expect(leader.call("attendance.clockOut", {})).rejects.toThrow("You haven't punched in yet.");
  expect(await leader.call("attendance.clockIn", {})).toMatchObject({ date: "2027-01-07" });
});

test("a colleague who may corrects a day once, and its status follows", async () => {
  const ask = (as: typeof asha.call, requestedClockIn: string | null, requestedClockOut: string | null) =>
    as("attendanceRegularization.create", {
      date: "2027-01-05",
      reason: "Forgot",
      requestedClockIn,
      requestedClockOut,
    });
  await expect(ask(leader.call, null, null)).rejects.toThrow("Provide");
  await expect(ask(leader.call, null, "2027-01-05T11:00:00Z")).rejects.toThrow("must come after");
  await expect(ask(leader.call, null, "2027-01-08T11:00:00Z")).rejects.toThrow("still to come");
  // Approved, it would add three days to his hours.
  await expect(ask(leader.call, "2027-01-02T04:00:00Z", null)).rejects.toThrow("another day");
  const request = await ask(leader.call, "2027-01-05T04:00:00Z", "2027-01-05T13:00:00Z");
  const approve = (as: typeof asha.call, id: string) => as("attendanceRegularization.approve", { id });
  await expect(approve(leader.call, request.id)).rejects.toThrow("Nobody decides his own");
  await expect(approve(bina.call, request.id)).rejects.toThrow("forbidden");
  expect(await approve(asha.call, request.id)).toMatchObject({
    status: "approved",
    reviewedBy: asha.user.id,
  });
  await expect(approve(asha.call, request.id)).rejects.toThrow("conflict: This request is already approved.");
  expect(await days(asha.call, "2027-01-05", undefined, leader.user.id)).toEqual(["05 Chetan Rao present"]);

  // Bina works at night: ten past midnight and six in the morning are those of the next day.
  const night = await ask(bina.call, "2027-01-04T18:40:00Z", "2027-01-05T00:30:00Z");
  expect(night.requestedClockIn).toBe("2027-01-05T18:40:00.000Z");
  expect(night.requestedClockOut).toBe("2027-01-06T00:30:00.000Z");
  expect((await bina.call("attendanceRegularization.list", {})).items).toEqual([night]);
  expect((await asha.call("attendanceRegularization.list", { status: "pending" })).items).toEqual([night]);

  const id = bina.user.id;
  const override = { id, date: "2027-01-05", status: "half_day" } as const;
  expect(await asha.call("attendance.override", override)).toMatchObject({ source: "admin_override" });
  expect(await days(bina.call, "2027-01-05")).toEqual(["05 Bina Shah half_day"]);
  await expect(bina.call("attendance.override", override)).rejects.toThrow("forbidden");

  // Whoever sees everybody's days sets those of his scope alone, also where nothing is stored yet.
  const grant = (action: "view" | "approve", scope: "all" | "own") =>
    ({ module: "attendanceLeave", action, effect: "grant", scope }) as const;
  const overrides = [grant("view", "all"), grant("approve", "own")];
  await asha.call("permissionOverrides.update", { id, overrides });
  const blank = { id: leader.user.id, date: "2027-01-01", status: "present" } as const;
  await expect(bina.call("attendance.override", blank)).rejects.toThrow("but not set it");

  // His last pay depends on it.
  const ofLeaver = await ask(leader.call, "2027-01-05T04:30:00Z", null);
  await asha.call("team.delete", { id: leader.user.id });
  expect(await approve(asha.call, ofLeaver.id)).toMatchObject({ status: "approved" });
});

test("changed shifts and days off hold from today on", async () => {
  const { call, user } = await server.openFirm("Nair & Co.", "deepa@nair.example");
  const change = (key: string, value: unknown) => call("settings.set", { key, scope: "tenant", value });
  const statuses = async () =>
    (await call("attendance.list", { from: "2027-01-01", to: "2027-01-31", id: user.id })).items.map(
      ({ date, status }) => `${date.slice(8)} ${status}`,
    );
  // Friday, half past nine in India.
  server.advanceClock((Date.parse("2027-01-08T04:00:00Z") - Date.parse(server.context.clock.now())) / 1000);
  await call("attendance.clockIn", {});
  server.advanceClock(3 * 24 * HOUR);
  const before = ["08 present", "09 absent", "10 weekend", "11 absent"];
  expect((await statuses()).slice(-4)).toEqual(before);
  await change("shifts", [{ ...NIGHT, startTime: "08:30", endTime: "17:30", isDefault: true }]);
  await change("weekly_off_days", [0, 6]);
  await change("weekly_off_days", [0, 1, 6]);
  expect((await statuses()).slice(-4)).toEqual([...before.slice(0, 3), "11 weekend"]);
  server.advanceClock(24 * HOUR);
  await change("weekly_off_days", [0]);
  await call("attendance.clockIn", {});
  expect((await statuses()).slice(-3)).toEqual(["10 weekend", "11 weekend", "12 late"]);
});

test("days before somebody was entered, and after he has left, count only where something was recorded", async () => {
  const { call, user } = await server.openFirm("Das & Co.", "chetan@das.example");
  const { user: member, ...as } = await server.hire(user, "Employee", "Dev Nair");
  await call("team.update", { id: member.id, joiningDate: "2019-04-01" });
  await call("attendance.override", { id: member.id, date: "2027-01-04", status: "present" });
  const day = { startDate: "2027-01-06", endDate: "2027-01-06", days: 1 };
  const { id } = await as.call("leave.create", { ...day, leaveType: "casual" });
  await call("leave.approve", { id });
  /** As the month's grid reads them, and as the list of everybody does. */
  const recorded = async () => {
    const today = server.context.clock.attendanceDay();
    const own = await days(call, "2027-01-01", today, member.id);
    const all = await days(call, "2027-01-01", today);
    expect(all.filter((day) => day.includes("Dev Nair"))).toEqual(own);
    return own.map((day) => day.replace(" Dev Nair", ""));
  };
  const known = ["04 present", "06 on_leave", "12 absent"];
  expect(await recorded()).toEqual(known);
  await call("team.deactivate", { id: member.id });
  server.advanceClock(2 * 24 * HOUR);
  expect(await recorded()).toEqual(known);
  const correction = { id: member.id, date: "2027-01-12", status: "half_day" } as const;
  expect(await call("attendance.override", correction)).toMatchObject({ status: "half_day" });
  await call("team.reactivate", { id: member.id });
  expect(await recorded()).toEqual([...known.slice(0, 2), "12 half_day", "14 absent"]);
});

test("punches of an older server are judged once, by the shifts of that day", async () => {
  const startAt = (startTime: string) => set("shifts", [{ ...NIGHT, startTime, isDefault: true }]);
  for (const { isLate: _, ...old } of firm.list("attendance")) firm.write("attendance", old as never);
  await startAt("06:00");
  addMissingLateness(firm);
  const settled = firm.list("attendance").map(({ isLate }) => isLate);
  expect(settled).toContain(true);
  await startAt("23:00");
  addMissingLateness(firm);
  expect(firm.list("attendance").map(({ isLate }) => isLate)).toEqual(settled);
});
