import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const { call, client, user } = await server.openFirm("Rao & Co.", "asha@rao.example");
const { id: clientId } = await client("Silk House");
const terms = { frequency: "Monthly", startDay: 1, targetDueDay: 20, fee: 1500 } as const;
const { id: serviceId } = await call("services.create", { name: "GSTR-3B", category: "GST", ...terms });

const toggle = (enabled: boolean, more = {}) =>
  call("clientServiceEnrollments.toggle", { clientId, serviceId, enabled, ...more });
const shown = async () => (await call("clientServiceEnrollments.list", { clientId })).items;

test("a client's terms are the service's, also later on, where nothing else was agreed", async () => {
  const notTaken = { serviceId, serviceName: "GSTR-3B", category: "GST", enabled: false, ...terms };
  expect(await shown()).toEqual([notTaken]);
  await toggle(true, { ...terms, fee: 1000 });
  await call("services.update", { id: serviceId, targetDueDay: 18, fee: 2000 });
  expect(await shown()).toMatchObject([{ enabled: true, targetDueDay: 18, fee: 1000 }]);
  await toggle(true, { fee: 2000 });
  await call("services.update", { id: serviceId, fee: 2500 });
  expect(await shown()).toMatchObject([{ startDay: 1, fee: 2500 }]);
});

test("a service counts from the month in which it is switched on, or from the one that is sent", async () => {
  const from = async (enabled: boolean, more?: object) => (await toggle(enabled, more)).activeFrom;
  await toggle(false);
  expect(await from(true)).toBe("2027-01-01");
  expect(await from(true, { activeFrom: "2026-04" })).toBe("2026-04-01");
  expect(await from(true, { fee: 1000 })).toBe("2026-04-01");
  expect(await from(false)).toBe("2026-04-01");
  expect(await from(true, { activeFrom: "2026-11-15" })).toBe("2026-11-01");
  expect(await from(false)).toBe("2026-11-01");
  expect(await from(true)).toBe("2027-01-01");
});

test("a client counts as changed when his services are, but not when all stays as it was", async () => {
  const changedAt = async () => (await call("clients.get", { id: clientId })).updatedAt;
  const before = await changedAt();
  await toggle(true, { fee: 3000 });
  const after = await changedAt();
  await toggle(true, { fee: 3000 });
  expect([after > before, await changedAt()]).toEqual([true, after]);
});

test("a service that doesn't recur has no periods, whatever frequency it or the client once had", async () => {
  const frequency = async () => (await shown())[0].frequency;
  await toggle(true, { frequency: "Quarterly" });
  await call("services.update", { id: serviceId, isRecurring: false });
  expect(await frequency()).toBe("-");
  expect((await call("tasks.generateFromCompliance", { clientId })).created).toEqual([]);
  await call("services.update", { id: serviceId, isRecurring: true });
  expect(await frequency()).toBe("Quarterly");
});

test("a service that is no longer offered is listed while the client takes it", async () => {
  await call("services.update", { id: serviceId, status: "Inactive" });
  expect(await shown()).toHaveLength(1);
  await toggle(false);
  expect(await shown()).toEqual([]);
});

test("who has added a service, or switched it on, switches it for his own clients alone", async () => {
  const grants = (["clients", "services"] as const).flatMap((module) =>
    (["view", "create", "edit"] as const).map((action) => ({ module, action, scope: "own" as const })),
  );
  await call("roles.create", { name: "Own clients", grants });
  const tara = await server.hire(user, "Own clients", "Tara Sen");
  const { id } = await tara.call("services.create", { name: "Payroll", category: "GST", ...terms });
  await toggle(true, { serviceId: id });
  const switchOff = (service = id) =>
    tara.call("clientServiceEnrollments.toggle", { clientId, serviceId: service, enabled: false });
  await expect(switchOff()).rejects.toThrow("forbidden");
  const assignment = await call("clientAssignees.add", { clientId, userId: tara.user.id, role: "Assignee" });
  await switchOff();
  await tara.call("clientServiceEnrollments.toggle", { clientId, serviceId, enabled: true });
  await call("clientAssignees.remove", { id: assignment.id });
  await expect(switchOff(serviceId)).rejects.toThrow("forbidden");
});
