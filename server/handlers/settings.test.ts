import { randomUUID } from "node:crypto";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { moduleIds } from "@/contract/constants/permissions";
import { SETTING_DEFAULTS } from "@/contract/constants/settings";

const server = await startTestServer();

test("settings are separate for each firm, and a firm can switch off modules, but not the essential ones", async () => {
  const { call } = await server.openFirm("Rao & Co.", "asha@rao.example");
  const other = await server.openFirm("Iyer & Co.", "ravi@iyer.example");
  await call("settings.set", { key: "modules.enabled", scope: "tenant", value: { dsc: false, task: true } });
  await call("settings.set", { key: "modules.enabled", scope: "tenant", value: { dsc: false } });
  expect(await call("settings.list", {})).toMatchObject({ "modules.enabled": { dsc: false } });
  expect((await call("auth.me", {})).enabledModules).toEqual(moduleIds.filter((id) => id !== "dsc"));
  const essentialModulesOff = { dsc: false, settings: false, home: false };
  await call("settings.set", { key: "modules.enabled", scope: "tenant", value: essentialModulesOff });
  expect((await call("auth.me", {})).enabledModules).toEqual(moduleIds.filter((id) => id !== "dsc"));
  expect(await other.call("settings.list", {})).not.toHaveProperty(["modules.enabled"]);
});

test("the records of a switched off module can be read, but not changed", async () => {
  const { call, user } = await server.openFirm("Bhat & Co.", "esha@bhat.example");
  const colleague = await server.hire(user, "Manager", "Farhan Ali");
  const lead = await call("leads.create", { contactPersonName: "Meera Pillai" });
  await call("settings.set", { key: "modules.enabled", scope: "tenant", value: { leads: false } });
  for (const callAs of [call, colleague.call]) {
    const updateLead = callAs("leads.update", { id: lead.id, city: "Pune" });
    await expect(updateLead).rejects.toThrow("Your firm has switched off leads");
    expect((await callAs("leads.list", {})).items).toHaveLength(1);
  }
});

test("refuses invalid values with a message that names the setting and the field", async () => {
  const { call } = await server.openFirm("Shah & Co.", "bina@shah.example");
  const saveSetting = (key: string, value: unknown, scope: "tenant" | "user" = "tenant") =>
    call("settings.set", { key, scope, value });
  const shift = { id: "day", name: "Day", startTime: "09:30", endTime: "18:30", graceMinutes: 15 };
  const refused: [key: string, value: unknown, sentence: string][] = [
    ["holidays", "x", "Holidays: This must be a list."],
    ["holidays", [{ date: "2027-02-30", name: "Holi" }], "Holidays, entry 1, date: This isn't a valid date."],
    ["shifts", [{ ...shift, startTime: "", isDefault: true }], "start time: Use a 24-hour HH:MM time."],
    ["shifts", [shift], "Shifts, entry 1, is default: Fill this in."],
    ["departments", ["Audit", " "], "Departments, entry 2: Fill this in."],
    ["modules.enabled", { leads: "no" }, "Modules enabled, leads: This must be yes or no."],
    ["lead_score_labels", ["Source"], "Lead score labels: Use at least 4 entries."],
    ["access_controls", { clientAccessRestriction: "none" }, "Choose one of the values that are offered."],
    ["office_location", { lat: 12.98, lng: 77.6 }, "Office location, address: Fill this in."],
  ];
  for (const [key, value, sentence] of refused) {
    await expect(saveSetting(key, value), key).rejects.toThrow(sentence);
    await expect(saveSetting(key, value, "user"), key).rejects.toThrow(sentence);
  }
  expect(Object.keys(await call("settings.list", {}))).not.toContain("holidays");

  for (const [key, value] of Object.entries(SETTING_DEFAULTS)) await saveSetting(key, value);
  const partialValues = {
    business_hours: { start: "10:00" },
    holidays: null,
    "rooms.booked": [{ any: "thing" }],
  };
  for (const [key, value] of Object.entries(partialValues)) await saveSetting(key, value);
  expect(await call("settings.list", {})).toMatchObject(partialValues);
});

test("ignores the invalid parts of settings that an older version has stored", async () => {
  const { call, user } = await server.openFirm("Das & Co.", "chetan@das.example");
  const firm = server.context.store.firm(user.tenantId!, { id: null, now: server.context.clock.now });
  const holiday = { date: "2027-01-05", name: "Foundation day" };
  const storedValues = {
    holidays: [{ date: "soon", name: "Holi" }, holiday],
    weekly_off_days: "Saturday",
    shifts: {},
    business_hours: { start: 9, end: "18:00" },
    office_location: { lat: "north", lng: 77.6, address: null, radiusMeters: 200 },
  };
  for (const [key, value] of Object.entries(storedValues)) {
    firm.write("settings", { id: randomUUID(), key, userId: null, value });
  }
  const validParts = { holidays: [holiday], business_hours: { end: "18:00" } };
  expect(await call("settings.list", {})).toMatchObject(validParts);
  const { clockInGeo } = await call("attendance.clockIn", { lat: 12.98, lng: 77.6 });
  expect(clockInGeo).toMatchObject({ workLocation: "unknown" });
  const days = await call("attendance.list", { from: "2027-01-01", to: "2027-01-31" });
  expect(days.items[0]).toMatchObject({ date: "2027-01-05", status: "present" });
});

test("a secret is shown only after the user has entered a one-time code", async () => {
  const { call } = await server.openFirm("Mehta & Co.", "mira@mehta.example");
  const ownerId = "16fd2706-8baf-433b-82eb-8c7fada847da";
  const secret = { ownerType: "client", ownerId, label: "Portal", plaintext: "s3cret ₹" };
  const { id: secretId } = await call("vault.storeSecret", secret);
  await expect(call("vault.revealSecret", { secretId })).rejects.toThrow("one-time code");
  const { challengeId } = await call("vault.stepUpRequest", {});
  await call("vault.stepUpVerify", { challengeId, code: server.lastCode() });
  expect(await call("vault.revealSecret", { secretId })).toEqual({ label: "Portal", plaintext: "s3cret ₹" });
});
