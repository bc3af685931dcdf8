import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { Input } from "@/contract/registry";
import { generateSchedule, type PeriodDays } from "@/rules/services/schedule";

const server = await startTestServer();

let firms = 0;
const openFirm = () => server.openFirm("Rao & Co.", `asha${++firms}@rao.example`);
const serviceFields = (name: string, fields: Partial<Input<"services.create">> = {}) => ({
  name,
  category: "TDS/TCS",
  frequency: "Monthly" as const,
  ...fields,
});

test("a new service is active, and its tax percentage comes from the chosen label", async () => {
  const { call } = await openFirm();
  const created = await call("services.create", serviceFields("TDS Payment", { taxRate: "GST 18%" }));
  expect(created).toMatchObject({
    status: "Active",
    isDefault: false,
    checklist: [],
    sopCount: 0,
    subTaskCount: 0,
    fee: 0,
    taxRatePercent: 18,
  });
  const { id } = created;
  const updateAndGetPercent = async (changes: Omit<Input<"services.update">, "id">) =>
    (await call("services.update", { id, ...changes })).taxRatePercent;
  expect(await updateAndGetPercent({ taxRate: "GST 0%" })).toBe(0);
  expect(await updateAndGetPercent({ taxRate: "GST @ 12" })).toBe(12);
  expect(await updateAndGetPercent({ fee: 1500 })).toBe(12);
  expect(await updateAndGetPercent({ taxRate: "Exempt from GST" })).toBeUndefined();
  expect(await updateAndGetPercent({ taxRate: "Composite", taxRatePercent: 2.5 })).toBe(2.5);
  expect(await updateAndGetPercent({ taxRate: "" })).toBeUndefined();
});

test("a service gets the spelling of an existing category, and can have a new one", async () => {
  const { call } = await openFirm();
  const createAndGetCategory = async (category: string) =>
    (await call("services.create", serviceFields(category, { category }))).category;
  expect([await createAndGetCategory("gst"), await createAndGetCategory("FEMA")]).toEqual(["GST", "FEMA"]);
});

test("refuses names that differ from an existing one only in case, also in an import", async () => {
  const { call } = await openFirm();
  const { id } = await call("services.create", serviceFields("TDS Payment"));
  const nameTakenMessage = "Another service already has the name TDS Payment.";
  await expect(call("services.create", serviceFields("tds payment"))).rejects.toThrow(
    `conflict: ${nameTakenMessage}`,
  );
  await call("services.update", { id, name: "TDS payment" });
  await call("services.update", { id, name: "TDS Payment" });
  const rows = ["GSTR-1", "TDS PAYMENT", "gstr-1", "Audit"].map((name) => serviceFields(name));
  expect(await call("services.import", { rows })).toEqual({
    created: 2,
    failed: [
      { row: 2, error: nameTakenMessage },
      { row: 3, error: "Another service already has the name GSTR-1." },
    ],
  });
  await call("services.delete", { id });
  await call("services.create", serviceFields("TDS payment", { category: "GST" }));
  const { items } = await call("services.list", { category: "TDS/TCS" });
  expect(items.map(({ name }) => name)).toEqual(["Audit", "GSTR-1"]);
});

test("saving a schedule changes only the periods that were sent", async () => {
  const { call } = await openFirm();
  const { id: serviceId } = await call("services.create", serviceFields("TDS Payment", { startDay: 2 }));
  const saveSchedule = async (...overrides: Input<"services.saveSchedule">["overrides"]) =>
    (await call("services.saveSchedule", { serviceId, overrides })).overrides;
  const march = { periodKey: "2026-03", targetDueDay: 30 };
  await saveSchedule(march, { periodKey: "2026-04", targetDueDay: 7 });
  const may = { periodKey: "2026-05", startDay: 3 };
  expect(await saveSchedule(may, { periodKey: "2026-04" })).toEqual([march, may]);
  expect((await call("services.getSchedule", { serviceId })).overrides).toEqual([march, may]);
  expect(await call("services.get", { id: serviceId })).toMatchObject({ startDay: 2 });
});

test("the day that most periods of the year have is stored in the service, and periods with other days keep them", async () => {
  const { call } = await openFirm();
  const days = { startDay: 2, endDay: 7 };
  const { id: serviceId } = await call("services.create", serviceFields("TDS Payment", days));
  const saveSchedule = async (periodKeys: string[], fields: PeriodDays) => {
    const overrides = periodKeys.map((periodKey) => ({ periodKey, ...fields }));
    const saved = await call("services.saveSchedule", { serviceId, overrides });
    const { startDay, targetDueDay, endDay } = await call("services.get", { id: serviceId });
    return [{ startDay, targetDueDay, endDay }, saved.overrides];
  };
  const march = "2027-03";
  const otherMonths = generateSchedule({ frequency: "Monthly" }, "2027-01-05").map(({ key }) => key);
  otherMonths.pop();
  expect(await saveSchedule([march], { endDay: 30 })).toEqual([days, [{ periodKey: march, endDay: 30 }]]);
  // March wasn't sent, so it keeps its own due day, and has no target day.
  expect(await saveSchedule(otherMonths, { targetDueDay: 5, endDay: 10 })).toEqual([
    { startDay: 2, targetDueDay: 5, endDay: 10 },
    [{ periodKey: march, targetDueDay: 0, endDay: 30 }],
  ]);
  const sharedDays = { targetDueDay: 5, endDay: 10 };
  expect(await saveSchedule([march], sharedDays)).toEqual([{ startDay: 2, ...sharedDays }, []]);
});

test("refuses to replace a day that another user has set since this user read the schedule", async () => {
  const { call } = await openFirm();
  // A yearly service has a single period, whose days are stored in the service.
  const yearlyService = serviceFields("ITR", { frequency: "Yearly", targetDueDay: 31 });
  const { id: serviceId } = await call("services.create", yearlyService);
  const year = generateSchedule({ frequency: "Yearly" }, "2027-01-05")[0].key;
  const saveSchedule = (days: PeriodDays, readDays: PeriodDays) =>
    call("services.saveSchedule", {
      serviceId,
      overrides: [{ periodKey: year, ...days }],
      madeOf: { overrides: [{ periodKey: year, ...readDays }] },
    });
  const readDays = { startDay: 1, targetDueDay: 31 };
  await saveSchedule({ targetDueDay: 40 }, readDays);
  // The app repeats a request if the answer got lost.
  await saveSchedule({ targetDueDay: 40 }, readDays);
  await expect(saveSchedule({ targetDueDay: 50, endDay: 60 }, readDays)).rejects.toThrow(
    "A colleague has saved Target Day 40 for FY 2026-27.",
  );
  await saveSchedule({ targetDueDay: 50, endDay: 60 }, { targetDueDay: 40 });
  expect(await call("services.get", { id: serviceId })).toMatchObject({ targetDueDay: 50, endDay: 60 });

  const { id: monthlyId } = await call("services.create", serviceFields("GSTR-1", { targetDueDay: 11 }));
  const overrides = generateSchedule({ frequency: "Monthly" }, "2027-01-05").map(({ key }) => ({
    periodKey: key,
    targetDueDay: 9,
  }));
  await expect(
    call("services.saveSchedule", { serviceId: monthlyId, overrides, madeOf: { overrides: [] } }),
  ).rejects.toThrow("Target Day 11 for Jun 2026 and 9 more.");
});

test("the audit log contains the user's note, and a schedule that was saved twice only once", async () => {
  const { call } = await openFirm();
  const { id } = await call("services.create", serviceFields("TDS Payment", { note: "New from April." }));
  await call("services.update", { id, note: "Rates change in July." });
  await call("services.update", { id, status: "Inactive" });
  const overrides = ["2026-04", "2026-05"].map((periodKey) => ({ periodKey, startDay: 5 }));
  for (let attempt = 0; attempt < 2; attempt++)
    await call("services.saveSchedule", { serviceId: id, overrides });
  const { items } = await call("auditLog.list", { entityType: "service", entityId: id });
  expect(items.map(({ summary }) => summary)).toEqual([
    "changed the schedule of the service TDS Payment",
    "changed the service TDS Payment",
    'changed the service TDS Payment, noting "Rates change in July."',
    'added the service TDS Payment, noting "New from April."',
  ]);
});
