import { addMissingLateness } from "@server/business/attendanceDays";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { OfficeLocation, Shift } from "@/contract/constants/settings";

const HOUR = 3600;
// The test server's clock starts on Tuesday, 5 January 2027, at 09:30 in India.
const server = await startTestServer({ accessTokenSeconds: 30 * 24 * HOUR });
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Employee", "Bina Shah");
const chetan = await server.hire(asha.user, "Manager", "Chetan Rao");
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
const setSetting = (key: string, value: unknown) =>
  asha.call("settings.set", { key, scope: "tenant", value });
await setSetting("office_location", office);
await setSetting("shifts", [
  { ...NIGHT, id: "day", startTime: "09:30", endTime: "18:30", isDefault: true },
  NIGHT,
]);

const listDays = async (userCall: typeof asha.call, from: string, to = from, id?: string) =>
  (await userCall("attendance.list", { from, to, id })).items.map(
    ({ date, employeeName, status }) => `${date.slice(8)} ${employeeName} ${status}`,
  );

test("staff can punch in and out once a day, at the office or from home", async () => {
  await expect(bina.call("attendance.clockOut", {})).rejects.toThrow("You haven't punched in yet.");
  const clockedIn = await bina.call("attendance.clockIn", { lat: 12.981, lng: 77.6 });
  expect(clockedIn).toMatchObject({ date: "2027-01-05", status: "present", source: "self", clockOut: null });
  expect(clockedIn.clockInGeo).toMatchObject({
    workLocation: "office",
    address: "Shivaji Nagar",
    distanceMeters: 111,
  });
  await expect(bina.call("attendance.clockIn", {})).rejects.toThrow("already punched in");
  server.advanceClock(8 * HOUR);
  const { clockOutGeo } = await bina.call("attendance.clockOut", { lat: 13, lng: 77.6 });
  expect(clockOutGeo).toMatchObject({ workLocation: "home", address: null });
  await expect(bina.call("attendance.clockOut", {})).rejects.toThrow("already punched out");
  expect((await chetan.call("attendance.clockIn", { lat: 13 })).clockInGeo).toBeNull();
});

test("users see the attendance of the staff whom their rights cover, from joining to today", async () => {
  const expectedDays = ["05 Asha Rao absent", "05 Bina Shah present", "05 Chetan Rao late"];
  expect(await listDays(asha.call, "2027-01-03", "2027-01-09")).toEqual(expectedDays);
  expect(await listDays(bina.call, "2027-01-05")).toEqual(expectedDays.slice(1, 2));
  expect(await listDays(bina.call, "2027-01-05", undefined, asha.user.id)).toEqual([]);
  const deepa = await server.hire(asha.user, "Employee", "Deepa Nair");
  await asha.call("team.deactivate", { id: deepa.user.id });
  expect(await listDays(asha.call, "2027-01-05")).toEqual([...expectedDays, "05 Deepa Nair absent"]);
  const range = { from: "2027-01-01", to: "2027-01-05" };
  const summaries = (await asha.call("attendance.summaryByRange", range)).items;
  expect(
    summaries.map(({ employeeName, daysPresent, totalHours }) => [employeeName, daysPresent, totalHours]),
  ).toEqual([
    ["Asha Rao", 0, 0],
    ["Bina Shah", 1, 8],
    ["Chetan Rao", 1, 0],
  ]);
  const getSummary = (month: string) => asha.call("attendance.summary", { id: chetan.user.id, month });
  expect(await getSummary("2027-01")).toMatchObject({ late: 1, present: 0, absent: 0 });
  await expect(getSummary("2027-13")).rejects.toThrow("validation_failed");
});

test("a night shift ends on the next day, and a forgotten punch-out doesn't block the next punch-in", async () => {
  const member = firm.get("staff", bina.user.id)!;
  firm.write("staff", { ...member, employee: { ...member.employee!, shift: "night" } });
  // From 17:30 in India to 22:00 on the next day.
  server.advanceClock(28.5 * HOUR);
  expect(await bina.call("attendance.clockIn", {})).toMatchObject({ date: "2027-01-06", status: "present" });
  server.advanceClock(8 * HOUR);
  expect(await bina.call("attendance.clockOut", {})).toMatchObject({ date: "2027-01-06" });
  // Chetan punched in on Tuesday afternoon, but never punched out.
  await expect(chetan.call("attendance.clockOut", {})).rejects.toThrow("You haven't punched in yet.");
  expect(await chetan.call("attendance.clockIn", {})).toMatchObject({ date: "2027-01-07" });
});

test("an approved correction changes the day's punches and status, and can't be approved twice", async () => {
  const requestCorrection = (
    userCall: typeof asha.call,
    requestedClockIn: string | null,
    requestedClockOut: string | null,
  ) =>
    userCall("attendanceRegularization.create", {
      date: "2027-01-05",
      reason: "Forgot",
      requestedClockIn,
      requestedClockOut,
    });
  await expect(requestCorrection(chetan.call, null, null)).rejects.toThrow("Provide");
  await expect(requestCorrection(chetan.call, null, "2027-01-05T11:00:00Z")).rejects.toThrow(
    "must come after",
  );
  await expect(requestCorrection(chetan.call, null, "2027-01-08T11:00:00Z")).rejects.toThrow("in the future");
  // A punch-in three days earlier would add three days to the worked hours.
  await expect(requestCorrection(chetan.call, "2027-01-02T04:00:00Z", null)).rejects.toThrow(
    "isn't on the chosen day",
  );
  const request = await requestCorrection(chetan.call, "2027-01-05T04:00:00Z", "2027-01-05T13:00:00Z");
  const approve = (userCall: typeof asha.call, id: string) =>
    userCall("attendanceRegularization.approve", { id });
  await expect(approve(chetan.call, request.id)).rejects.toThrow(
    "You can't approve or reject your own requests",
  );
  await expect(approve(bina.call, request.id)).rejects.toThrow("forbidden");
  expect(await approve(asha.call, request.id)).toMatchObject({
    status: "approved",
    reviewedBy: asha.user.id,
  });
  await expect(approve(asha.call, request.id)).rejects.toThrow("conflict: This request is already approved.");
  expect(await listDays(asha.call, "2027-01-05", undefined, chetan.user.id)).toEqual([
    "05 Chetan Rao present",
  ]);

  // Bina has a night shift, so 00:10 and 06:00 are on the next day.
  const night = await requestCorrection(bina.call, "2027-01-04T18:40:00Z", "2027-01-05T00:30:00Z");
  expect(night.requestedClockIn).toBe("2027-01-05T18:40:00.000Z");
  expect(night.requestedClockOut).toBe("2027-01-06T00:30:00.000Z");
  expect((await bina.call("attendanceRegularization.list", {})).items).toEqual([night]);
  expect((await asha.call("attendanceRegularization.list", { status: "pending" })).items).toEqual([night]);

  const id = bina.user.id;
  const override = { id, date: "2027-01-05", status: "half_day" } as const;
  expect(await asha.call("attendance.override", override)).toMatchObject({ source: "admin_override" });
  expect(await listDays(bina.call, "2027-01-05")).toEqual(["05 Bina Shah half_day"]);
  await expect(bina.call("attendance.override", override)).rejects.toThrow("forbidden");

  // A user who can see all attendance can only set it for the staff in the scope of "approve".
  const grant = (action: "view" | "approve", scope: "all" | "own") =>
    ({ module: "attendanceLeave", action, effect: "grant", scope }) as const;
  const overrides = [grant("view", "all"), grant("approve", "own")];
  await asha.call("permissionOverrides.update", { id, overrides });
  const newDay = { id: chetan.user.id, date: "2027-01-01", status: "present" } as const;
  await expect(bina.call("attendance.override", newDay)).rejects.toThrow("but not change it");

  // A request can also be approved after the staff member has left, because the last salary depends on it.
  const requestOfLeaver = await requestCorrection(chetan.call, "2027-01-05T04:30:00Z", null);
  await asha.call("team.delete", { id: chetan.user.id });
  expect(await approve(asha.call, requestOfLeaver.id)).toMatchObject({ status: "approved" });
});

test("changed shifts and weekly days off apply from today", async () => {
  const { call, user } = await server.openFirm("Nair & Co.", "deepa@nair.example");
  const changeSetting = (key: string, value: unknown) =>
    call("settings.set", { key, scope: "tenant", value });
  const listStatuses = async () =>
    (await call("attendance.list", { from: "2027-01-01", to: "2027-01-31", id: user.id })).items.map(
      ({ date, status }) => `${date.slice(8)} ${status}`,
    );
  // 09:30 on a Friday in India.
  server.advanceClock((Date.parse("2027-01-08T04:00:00Z") - Date.parse(server.context.clock.now())) / 1000);
  await call("attendance.clockIn", {});
  server.advanceClock(3 * 24 * HOUR);
  const previousStatuses = ["08 present", "09 absent", "10 weekend", "11 absent"];
  expect((await listStatuses()).slice(-4)).toEqual(previousStatuses);
  await changeSetting("shifts", [{ ...NIGHT, startTime: "08:30", endTime: "17:30", isDefault: true }]);
  await changeSetting("weekly_off_days", [0, 6]);
  await changeSetting("weekly_off_days", [0, 1, 6]);
  expect((await listStatuses()).slice(-4)).toEqual([...previousStatuses.slice(0, 3), "11 weekend"]);
  server.advanceClock(24 * HOUR);
  await changeSetting("weekly_off_days", [0]);
  await call("attendance.clockIn", {});
  expect((await listStatuses()).slice(-3)).toEqual(["10 weekend", "11 weekend", "12 late"]);
});

test("days before a staff member was added, and after they left, are only listed if something was recorded", async () => {
  const { call, user } = await server.openFirm("Das & Co.", "chetan@das.example");
  const { user: member, ...dev } = await server.hire(user, "Employee", "Dev Nair");
  await call("team.update", { id: member.id, joiningDate: "2019-04-01" });
  await call("attendance.override", { id: member.id, date: "2027-01-04", status: "present" });
  const day = { startDate: "2027-01-06", endDate: "2027-01-06", days: 1 };
  const { id } = await dev.call("leave.create", { ...day, leaveType: "casual" });
  await call("leave.approve", { id });
  /** Reads the days of one staff member, and checks that the list of all staff contains the same ones. */
  const listRecordedDays = async () => {
    const today = server.context.clock.attendanceDay();
    const memberDays = await listDays(call, "2027-01-01", today, member.id);
    const allDays = await listDays(call, "2027-01-01", today);
    expect(allDays.filter((day) => day.includes("Dev Nair"))).toEqual(memberDays);
    return memberDays.map((day) => day.replace(" Dev Nair", ""));
  };
  const recordedDays = ["04 present", "06 on_leave", "12 absent"];
  expect(await listRecordedDays()).toEqual(recordedDays);
  await call("team.deactivate", { id: member.id });
  server.advanceClock(2 * 24 * HOUR);
  expect(await listRecordedDays()).toEqual(recordedDays);
  const correction = { id: member.id, date: "2027-01-12", status: "half_day" } as const;
  expect(await call("attendance.override", correction)).toMatchObject({ status: "half_day" });
  await call("team.reactivate", { id: member.id });
  expect(await listRecordedDays()).toEqual([...recordedDays.slice(0, 2), "12 half_day", "14 absent"]);
});

test("punches from older server versions get `isLate` once, and later shift changes don't affect it", async () => {
  const setShiftStart = (startTime: string) =>
    setSetting("shifts", [{ ...NIGHT, startTime, isDefault: true }]);
  for (const { isLate: _, ...olderDay } of firm.list("attendance"))
    firm.write("attendance", olderDay as never);
  await setShiftStart("06:00");
  addMissingLateness(firm);
  const lateness = firm.list("attendance").map(({ isLate }) => isLate);
  expect(lateness).toContain(true);
  await setShiftStart("23:00");
  addMissingLateness(firm);
  expect(firm.list("attendance").map(({ isLate }) => isLate)).toEqual(lateness);
});
