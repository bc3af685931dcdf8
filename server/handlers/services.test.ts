import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { Input } from "@/contract/registry";
import { generateSchedule, type PeriodDays } from "@/rules/services/schedule";

const server = await startTestServer();

let firms = 0;
const openFirm = () => server.openFirm("Rao & Co.", `asha${++firms}@rao.example`);
const service = (name: string, fields: Partial<Input<"services.create">> = {}) => ({
  name,
  category: "TDS/TCS",
  frequency: "Monthly" as const,
  ...fields,
});

test("a new service is offered, and its tax label tells what invoices compute with", async () => {
  const { call } = await openFirm();
  const created = await call("services.create", service("TDS Payment", { taxRate: "GST 18%" }));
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
  const percentAfter = async (changes: Omit<Input<"services.update">, "id">) =>
    (await call("services.update", { id, ...changes })).taxRatePercent;
  expect(await percentAfter({ taxRate: "GST 0%" })).toBe(0);
  expect(await percentAfter({ taxRate: "GST @ 12" })).toBe(12);
  expect(await percentAfter({ fee: 1500 })).toBe(12);
  expect(await percentAfter({ taxRate: "Exempt from GST" })).toBeUndefined();
  expect(await percentAfter({ taxRate: "Composite", taxRatePercent: 2.5 })).toBe(2.5);
  expect(await percentAfter({ taxRate: "" })).toBeUndefined();
});

test("a category is known whatever its case, and may be one that the firm doesn't have", async () => {
  const { call } = await openFirm();
  const categoryOf = async (category: string) =>
    (await call("services.create", service(category, { category }))).category;
  expect([await categoryOf("gst"), await categoryOf("FEMA")]).toEqual(["GST", "FEMA"]);
});

test("names are unique whatever their case, in an import as well", async () => {
  const { call } = await openFirm();
  const { id } = await call("services.create", service("TDS Payment"));
  const taken = "Another service already has the name TDS Payment.";
  await expect(call("services.create", service("tds payment"))).rejects.toThrow(`conflict: ${taken}`);
  await call("services.update", { id, name: "TDS payment" });
  await call("services.update", { id, name: "TDS Payment" });
  const rows = ["GSTR-1", "TDS PAYMENT", "gstr-1", "Audit"].map((name) => service(name));
  expect(await call("services.import", { rows })).toEqual({
    created: 2,
    failed: [
      { row: 2, error: taken },
      { row: 3, error: "Another service already has the name GSTR-1." },
    ],
  });
  await call("services.delete", { id });
  await call("services.create", service("TDS payment", { category: "GST" }));
  const { items } = await call("services.list", { category: "TDS/TCS" });
  expect(items.map(({ name }) => name)).toEqual(["Audit", "GSTR-1"]);
});

test("a saved schedule changes the periods that it names, and no others", async () => {
  const { call } = await openFirm();
  const { id: serviceId } = await call("services.create", service("TDS Payment", { startDay: 2 }));
  const save = async (...overrides: Input<"services.saveSchedule">["overrides"]) =>
    (await call("services.saveSchedule", { serviceId, overrides })).overrides;
  const march = { periodKey: "2026-03", targetDueDay: 30 };
  await save(march, { periodKey: "2026-04", targetDueDay: 7 });
  const may = { periodKey: "2026-05", startDay: 3 };
  expect(await save(may, { periodKey: "2026-04" })).toEqual([march, may]);
  expect((await call("services.getSchedule", { serviceId })).overrides).toEqual([march, may]);
  expect(await call("services.get", { id: serviceId })).toMatchObject({ startDay: 2 });
});

test("the day that most periods of the year have is the service's own, and the others stay exceptions", async () => {
  const { call } = await openFirm();
  const days = { startDay: 2, endDay: 7 };
  const { id: serviceId } = await call("services.create", service("TDS Payment", days));
  const save = async (periodKeys: string[], fields: PeriodDays) => {
    const overrides = periodKeys.map((periodKey) => ({ periodKey, ...fields }));
    const saved = await call("services.saveSchedule", { serviceId, overrides });
    const { startDay, targetDueDay, endDay } = await call("services.get", { id: serviceId });
    return [{ startDay, targetDueDay, endDay }, saved.overrides];
  };
  const march = "2027-03";
  const others = generateSchedule({ frequency: "Monthly" }, "2027-01-05").map(({ key }) => key);
  others.pop();
  expect(await save([march], { endDay: 30 })).toEqual([days, [{ periodKey: march, endDay: 30 }]]);
  // March, of which nothing is sent, stays as it was seen: with its own last day, and with none to aim at.
  expect(await save(others, { targetDueDay: 5, endDay: 10 })).toEqual([
    { startDay: 2, targetDueDay: 5, endDay: 10 },
    [{ periodKey: march, targetDueDay: 0, endDay: 30 }],
  ]);
  const alike = { targetDueDay: 5, endDay: 10 };
  expect(await save([march], alike)).toEqual([{ startDay: 2, ...alike }, []]);
});

test("a day that a colleague has set since it was read is replaced only by whoever knows it", async () => {
  const { call } = await openFirm();
  // Its one period's days are the service's own.
  const yearly = service("ITR", { frequency: "Yearly", targetDueDay: 31 });
  const { id: serviceId } = await call("services.create", yearly);
  const year = generateSchedule({ frequency: "Yearly" }, "2027-01-05")[0].key;
  const save = (days: PeriodDays, read: PeriodDays) =>
    call("services.saveSchedule", {
      serviceId,
      overrides: [{ periodKey: year, ...days }],
      madeOf: { overrides: [{ periodKey: year, ...read }] },
    });
  const read = { startDay: 1, targetDueDay: 31 };
  await save({ targetDueDay: 40 }, read);
  // The same once more, as after a lost answer.
  await save({ targetDueDay: 40 }, read);
  await expect(save({ targetDueDay: 50, endDay: 60 }, read)).rejects.toThrow(
    "A colleague has saved Target Day 40 for FY 2026-27 meanwhile.",
  );
  await save({ targetDueDay: 50, endDay: 60 }, { targetDueDay: 40 });
  expect(await call("services.get", { id: serviceId })).toMatchObject({ targetDueDay: 50, endDay: 60 });

  const { id: monthlyId } = await call("services.create", service("GSTR-1", { targetDueDay: 11 }));
  const overrides = generateSchedule({ frequency: "Monthly" }, "2027-01-05").map(({ key }) => ({
    periodKey: key,
    targetDueDay: 9,
  }));
  await expect(
    call("services.saveSchedule", { serviceId: monthlyId, overrides, madeOf: { overrides: [] } }),
  ).rejects.toThrow("Target Day 11 for Jun 2026 and 9 more meanwhile.");
});

test("the log holds the note, and tells of a schedule once", async () => {
  const { call } = await openFirm();
  const { id } = await call("services.create", service("TDS Payment", { note: "New from April." }));
  await call("services.update", { id, note: "Rates change in July." });
  await call("services.update", { id, status: "Inactive" });
  const overrides = ["2026-04", "2026-05"].map((periodKey) => ({ periodKey, startDay: 5 }));
  for (let time = 0; time < 2; time++) await call("services.saveSchedule", { serviceId: id, overrides });
  const { items } = await call("auditLog.list", { entityType: "service", entityId: id });
  expect(items.map(({ summary }) => summary)).toEqual([
    "changed the schedule of the service TDS Payment",
    "changed the service TDS Payment",
    'changed the service TDS Payment, noting "Rates change in July."',
    'added the service TDS Payment, noting "New from April."',
  ]);
});
