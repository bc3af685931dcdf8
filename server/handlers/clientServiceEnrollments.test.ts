import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const { call, client, user } = await server.openFirm("Rao & Co.", "asha@rao.example");
const { id: clientId } = await client("Silk House");
const terms = { frequency: "Monthly", startDay: 1, targetDueDay: 20, fee: 1500 } as const;
const { id: serviceId } = await call("services.create", { name: "GSTR-3B", category: "GST", ...terms });

const toggle = (enabled: boolean, more = {}) =>
  call("clientServiceEnrollments.toggle", { clientId, serviceId, enabled, ...more });
const listServices = async () => (await call("clientServiceEnrollments.list", { clientId })).items;

test("the service's terms and their later changes apply to a client, except where other terms were agreed", async () => {
  const notTaken = { serviceId, serviceName: "GSTR-3B", category: "GST", enabled: false, ...terms };
  expect(await listServices()).toEqual([notTaken]);
  await toggle(true, { ...terms, fee: 1000 });
  await call("services.update", { id: serviceId, targetDueDay: 18, fee: 2000 });
  expect(await listServices()).toMatchObject([{ enabled: true, targetDueDay: 18, fee: 1000 }]);
  await toggle(true, { fee: 2000 });
  await call("services.update", { id: serviceId, fee: 2500 });
  expect(await listServices()).toMatchObject([{ startDay: 1, fee: 2500 }]);
});

test("an enrollment starts in the month in which it's switched on, unless another month is given", async () => {
  const toggleAndGetStart = async (enabled: boolean, more?: object) =>
    (await toggle(enabled, more)).activeFrom;
  await toggle(false);
  expect(await toggleAndGetStart(true)).toBe("2027-01-01");
  expect(await toggleAndGetStart(true, { activeFrom: "2026-04" })).toBe("2026-04-01");
  expect(await toggleAndGetStart(true, { fee: 1000 })).toBe("2026-04-01");
  expect(await toggleAndGetStart(false)).toBe("2026-04-01");
  expect(await toggleAndGetStart(true, { activeFrom: "2026-11-15" })).toBe("2026-11-01");
  expect(await toggleAndGetStart(false)).toBe("2026-11-01");
  expect(await toggleAndGetStart(true)).toBe("2027-01-01");
});

test("a client's `updatedAt` changes with its services, but not if they are saved unchanged", async () => {
  const getUpdatedAt = async () => (await call("clients.get", { id: clientId })).updatedAt;
  const before = await getUpdatedAt();
  await toggle(true, { fee: 3000 });
  const after = await getUpdatedAt();
  await toggle(true, { fee: 3000 });
  expect([after > before, await getUpdatedAt()]).toEqual([true, after]);
});

test("a service that isn't recurring has no frequency and no periods, even if a frequency is stored", async () => {
  const getFrequency = async () => (await listServices())[0].frequency;
  await toggle(true, { frequency: "Quarterly" });
  await call("services.update", { id: serviceId, isRecurring: false });
  expect(await getFrequency()).toBe("-");
  expect((await call("tasks.generateFromCompliance", { clientId })).created).toEqual([]);
  await call("services.update", { id: serviceId, isRecurring: true });
  expect(await getFrequency()).toBe("Quarterly");
});

test("an inactive service is listed only while the client takes it", async () => {
  await call("services.update", { id: serviceId, status: "Inactive" });
  expect(await listServices()).toHaveLength(1);
  await toggle(false);
  expect(await listServices()).toEqual([]);
});

test("users can only change the services of their own clients, even if they added the service or enrollment", async () => {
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
