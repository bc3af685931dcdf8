import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Co.", "asha@rao.example");
const { call, client } = owner;
const [silk, foods, trust, steel] = await Promise.all(
  ["Silk House", "Bhandari Foods", "Family Trust", "Steel Works"].map((name) => client(name)),
);
const listNames = async (id: "listMembers" | "listUngroupedClients", input: object) =>
  (await call(`clientGroups.${id}`, input as never)).items.map(({ businessName }) => businessName);

test("a client can only join another group once it's removed from its group, or the group is deleted", async () => {
  const shah = await call("clientGroups.create", { name: "Shah Family", clientIds: [silk.id, foods.id] });
  const rao = await call("clientGroups.create", { name: "Rao Group" });
  expect(shah.memberCount).toBe(2);
  const linking = call("clientGroups.linkClients", { groupId: rao.id, clientIds: [trust.id, silk.id] });
  await expect(linking).rejects.toThrow("conflict: Silk House belongs to the group Shah Family.");
  expect(await listNames("listMembers", { groupId: rao.id })).toEqual([]);
  expect(await listNames("listUngroupedClients", { q: "work" })).toEqual(["Steel Works"]);

  await call("clientGroups.unlinkClient", { groupId: shah.id, clientId: silk.id });
  const group = await call("clientGroups.linkClients", { groupId: rao.id, clientIds: [trust.id, silk.id] });
  expect(group.memberCount).toBe(2);
  await call("clientGroups.delete", { id: rao.id });
  expect(await listNames("listUngroupedClients", {})).toEqual(["Family Trust", "Silk House", "Steel Works"]);
  await call("clientGroups.delete", { id: shah.id });
});

test("the bill-to client is one of the group's clients, and is cleared if that client leaves or is deleted", async () => {
  const { id } = await call("clientGroups.create", { name: "Shah Family", clientIds: [silk.id, trust.id] });
  const getBillToName = async () => (await call("clientGroups.get", { id })).billToClientName;
  const setBillToClient = (billToClientId: string) => call("clientGroups.update", { id, billToClientId });
  await expect(setBillToClient(foods.id)).rejects.toThrow("validation_failed");
  await setBillToClient(silk.id);
  expect(await getBillToName()).toBe("Silk House");
  await call("clientGroups.unlinkClient", { groupId: id, clientId: silk.id });
  expect(await getBillToName()).toBeUndefined();
  await setBillToClient(trust.id);
  await call("clients.delete", { id: trust.id });
  expect(await call("clientGroups.get", { id })).toMatchObject({ memberCount: 0 });
  expect(await getBillToName()).toBeUndefined();
});

test("users see a group with the figures of those clients that they may see, and need access to all to edit it", async () => {
  const clientIds = [silk.id, steel.id];
  const { id } = await call("clientGroups.create", { name: "Works", clientIds, billToClientId: steel.id });
  const addTask = (clientId: string, targetDate: string) =>
    call("tasks.create", { clientId, name: "GSTR-3B", startDate: "2026-12-01", targetDate });
  await addTask(silk.id, "2027-01-04");
  await addTask(silk.id, "2027-01-05");
  const { id: completedTaskId } = await addTask(steel.id, "2027-01-04");
  await call("tasks.updateStatus", { id: completedTaskId, status: "Completed" });
  await addTask(steel.id, "2027-01-03");
  const readFigures = async (userCall: typeof call) => {
    const { memberCount, openTasks, overdueTasks } = await userCall("clientGroups.stats", { id });
    const listed = (await userCall("clientGroups.list", {})).items.find((group) => group.id === id);
    expect(listed).toMatchObject({ memberCount, openTasks, overdueTasks });
    return { memberCount, openTasks, overdueTasks, billTo: listed?.billToClientName };
  };
  expect(await readFigures(call)).toEqual({
    memberCount: 2,
    openTasks: 3,
    overdueTasks: 2,
    billTo: "Steel Works",
  });

  const actions = ["view", "edit", "delete"] as const;
  const grants = (["clients", "clientGroups", "task"] as const).flatMap((module) =>
    actions.map((action) => ({ module, action, scope: "own" as const })),
  );
  await call("roles.create", { name: "Own clients", grants });
  const value = { clientAccessRestriction: "assigned", taskAccessRestriction: "assigned" };
  await call("settings.set", { key: "access_controls", scope: "tenant", value });
  const zoya = await server.hire(owner.user, "Own clients", "Zoya Khan");
  await call("clientAssignees.add", { clientId: silk.id, userId: zoya.user.id, role: "Assignee" });
  expect(await readFigures(zoya.call)).toEqual({ memberCount: 1, openTasks: 2, overdueTasks: 1 });
  const { isPartlySeen } = await zoya.call("clientGroups.get", { id });
  expect([isPartlySeen, (await call("clientGroups.get", { id })).isPartlySeen]).toEqual([true, undefined]);

  // Everybody can see groups without clients, such as "Shah Family" of the previous test.
  await call("clientGroups.create", { name: "Others", clientIds: [foods.id] });
  const visibleGroups = (await zoya.call("clientGroups.list", {})).items.map(({ name }) => name);
  expect(visibleGroups).toEqual(["Shah Family", "Works"]);
  const refused =
    "forbidden: Only users who can change all clients of this client group can change the group.";
  const contact = { groupId: id, firstName: "Zoya", email: "zoya@khan.example" };
  const { id: contactId } = await call("clientGroups.createPortalContact", contact);
  for (const change of [
    zoya.call("clientGroups.update", { id, name: "Hers" }),
    zoya.call("clientGroups.unlinkClient", { groupId: id, clientId: silk.id }),
    zoya.call("clientGroups.createPortalContact", contact),
    zoya.call("clientGroups.deletePortalContact", { id: contactId }),
    zoya.call("clientGroups.delete", { id }),
  ]) {
    await expect(change).rejects.toThrow(refused);
  }
});

test("users can't give portal access to clients that they may not edit", async () => {
  await call("settings.set", { key: "access_controls", scope: "tenant", value: {} });
  const grants = (["create", "edit"] as const).map((action) => {
    return { module: "clientGroups", action, scope: "own" } as const;
  });
  await call("roles.create", {
    name: "Own groups",
    grants: [...grants, { module: "clients", action: "view", scope: "own" }],
  });
  const { call: asTara, user } = await server.hire(owner.user, "Own groups", "Tara Sen");
  const [tarasClient, otherClient] = [await client("Jute House"), await client("Oak Mills")];
  await call("clientAssignees.add", { clientId: tarasClient.id, userId: user.id, role: "Assignee" });
  const createGroup = (...clientIds: string[]) => asTara("clientGroups.create", { name: "Hers", clientIds });
  await expect(createGroup(tarasClient.id, otherClient.id)).rejects.toThrow(
    "You can see Oak Mills, but not change it.",
  );
  const { id: groupId } = await createGroup(tarasClient.id);
  const createPortalContact = () =>
    asTara("clientGroups.createPortalContact", { groupId, firstName: "Tara", email: "tara@sen.example" });
  await createPortalContact();
  await call("clientGroups.linkClients", { groupId, clientIds: [otherClient.id] });
  await expect(createPortalContact()).rejects.toThrow("forbidden");
});

test("a new category can't have the name of an existing one, even a built-in one", async () => {
  const { items } = await call("clientGroupCategories.list", {});
  expect(items.every(({ isDefault }) => isDefault)).toBe(true);
  await expect(call("clientGroupCategories.create", { name: "family" })).rejects.toThrow("conflict");
  const added = await call("clientGroupCategories.create", { name: "Co-owners" });
  expect(added).toMatchObject({ name: "Co-owners", isDefault: false });
});
