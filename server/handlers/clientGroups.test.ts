import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Co.", "asha@rao.example");
const { call, client } = owner;
const [silk, foods, trust, steel] = await Promise.all(
  ["Silk House", "Bhandari Foods", "Family Trust", "Steel Works"].map((name) => client(name)),
);
const names = async (id: "listMembers" | "listUngroupedClients", input: object) =>
  (await call(`clientGroups.${id}`, input as never)).items.map(({ businessName }) => businessName);

test("a client is in one group at most, and free again when he leaves it or it is deleted", async () => {
  const shah = await call("clientGroups.create", { name: "Shah Family", clientIds: [silk.id, foods.id] });
  const rao = await call("clientGroups.create", { name: "Rao Group" });
  expect(shah.memberCount).toBe(2);
  const linking = call("clientGroups.linkClients", { groupId: rao.id, clientIds: [trust.id, silk.id] });
  await expect(linking).rejects.toThrow("conflict: Silk House belongs to the group Shah Family.");
  expect(await names("listMembers", { groupId: rao.id })).toEqual([]);
  expect(await names("listUngroupedClients", { q: "work" })).toEqual(["Steel Works"]);

  await call("clientGroups.unlinkClient", { groupId: shah.id, clientId: silk.id });
  const group = await call("clientGroups.linkClients", { groupId: rao.id, clientIds: [trust.id, silk.id] });
  expect(group.memberCount).toBe(2);
  await call("clientGroups.delete", { id: rao.id });
  expect(await names("listUngroupedClients", {})).toEqual(["Family Trust", "Silk House", "Steel Works"]);
  await call("clientGroups.delete", { id: shah.id });
});

test("a group's invoices go to one of its clients, and to nobody once he has left or is deleted", async () => {
  const { id } = await call("clientGroups.create", { name: "Shah Family", clientIds: [silk.id, trust.id] });
  const billTo = async () => (await call("clientGroups.get", { id })).billToClientName;
  const choose = (billToClientId: string) => call("clientGroups.update", { id, billToClientId });
  await expect(choose(foods.id)).rejects.toThrow("validation_failed");
  await choose(silk.id);
  expect(await billTo()).toBe("Silk House");
  await call("clientGroups.unlinkClient", { groupId: id, clientId: silk.id });
  expect(await billTo()).toBeUndefined();
  await choose(trust.id);
  await call("clients.delete", { id: trust.id });
  expect(await call("clientGroups.get", { id })).toMatchObject({ memberCount: 0 });
  expect(await billTo()).toBeUndefined();
});

test("who sees one client of a group sees it with his figures, and who sees all may change it", async () => {
  const clientIds = [silk.id, steel.id];
  const { id } = await call("clientGroups.create", { name: "Works", clientIds, billToClientId: steel.id });
  const add = (clientId: string, targetDate: string) =>
    call("tasks.create", { clientId, name: "GSTR-3B", startDate: "2026-12-01", targetDate });
  await add(silk.id, "2027-01-04");
  await add(silk.id, "2027-01-05");
  const { id: done } = await add(steel.id, "2027-01-04");
  await call("tasks.updateStatus", { id: done, status: "Completed" });
  await add(steel.id, "2027-01-03");
  const shown = async (as: typeof call) => {
    const { memberCount, openTasks, overdueTasks } = await as("clientGroups.stats", { id });
    const listed = (await as("clientGroups.list", {})).items.find((group) => group.id === id);
    expect(listed).toMatchObject({ memberCount, openTasks, overdueTasks });
    return { memberCount, openTasks, overdueTasks, billTo: listed?.billToClientName };
  };
  expect(await shown(call)).toEqual({ memberCount: 2, openTasks: 3, overdueTasks: 2, billTo: "Steel Works" });

  const actions = ["view", "edit", "delete"] as const;
  const grants = (["clients", "clientGroups", "task"] as const).flatMap((module) =>
    actions.map((action) => ({ module, action, scope: "own" as const })),
  );
  await call("roles.create", { name: "Own clients", grants });
  const value = { clientAccessRestriction: "assigned", taskAccessRestriction: "assigned" };
  await call("settings.set", { key: "access_controls", scope: "tenant", value });
  const zoya = await server.hire(owner.user, "Own clients", "Zoya Khan");
  await call("clientAssignees.add", { clientId: silk.id, userId: zoya.user.id, role: "Assignee" });
  expect(await shown(zoya.call)).toEqual({ memberCount: 1, openTasks: 2, overdueTasks: 1 });
  const { isPartlySeen } = await zoya.call("clientGroups.get", { id });
  expect([isPartlySeen, (await call("clientGroups.get", { id })).isPartlySeen]).toEqual([true, undefined]);

  // One without clients is everybody's, like that of the test before.
  await call("clientGroups.create", { name: "Others", clientIds: [foods.id] });
  const seen = (await zoya.call("clientGroups.list", {})).items.map(({ name }) => name);
  expect(seen).toEqual(["Shah Family", "Works"]);
  const refused = "forbidden: Some clients of this client group aren't among those that you may change.";
  const person = { groupId: id, firstName: "Zoya", email: "zoya@khan.example" };
  const { id: contactId } = await call("clientGroups.createPortalContact", person);
  for (const change of [
    zoya.call("clientGroups.update", { id, name: "Hers" }),
    zoya.call("clientGroups.unlinkClient", { groupId: id, clientId: silk.id }),
    zoya.call("clientGroups.createPortalContact", person),
    zoya.call("clientGroups.deletePortalContact", { id: contactId }),
    zoya.call("clientGroups.delete", { id }),
  ]) {
    await expect(change).rejects.toThrow(refused);
  }
});

test("who changes only his own lets nobody read of colleagues' clients in the portal", async () => {
  await call("settings.set", { key: "access_controls", scope: "tenant", value: {} });
  const grants = (["create", "edit"] as const).map((action) => {
    return { module: "clientGroups", action, scope: "own" } as const;
  });
  await call("roles.create", {
    name: "Own groups",
    grants: [...grants, { module: "clients", action: "view", scope: "own" }],
  });
  const { call: asTara, user } = await server.hire(owner.user, "Own groups", "Tara Sen");
  const [hers, others] = [await client("Jute House"), await client("Oak Mills")];
  await call("clientAssignees.add", { clientId: hers.id, userId: user.id, role: "Assignee" });
  const gather = (...clientIds: string[]) => asTara("clientGroups.create", { name: "Hers", clientIds });
  await expect(gather(hers.id, others.id)).rejects.toThrow("You may see Oak Mills, but not change it.");
  const { id: groupId } = await gather(hers.id);
  const letIn = () =>
    asTara("clientGroups.createPortalContact", { groupId, firstName: "Tara", email: "tara@sen.example" });
  await letIn();
  await call("clientGroups.linkClients", { groupId, clientIds: [others.id] });
  await expect(letIn()).rejects.toThrow("forbidden");
});

test("a category has a name of its own, also beside the built-in ones", async () => {
  const { items } = await call("clientGroupCategories.list", {});
  expect(items.every(({ isDefault }) => isDefault)).toBe(true);
  await expect(call("clientGroupCategories.create", { name: "family" })).rejects.toThrow("conflict");
  const added = await call("clientGroupCategories.create", { name: "Co-owners" });
  expect(added).toMatchObject({ name: "Co-owners", isDefault: false });
});
