import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const { call, user, client } = await server.openFirm("Rao & Co.", "asha@rao.example");
const { id: clientId } = await client("Silk House");
const listPortals = async () => (await call("passwordMasters.list", {})).items;
const [gst] = (await listPortals()).filter(({ name }) => name === "GST Portal");

const SECRET = " Tana-Bana#1108 ";
const createPassword = (fields = {}) =>
  call("clientPasswords.create", {
    clientId,
    masterId: gst.id,
    username: "silk",
    password: SECRET,
    ...fields,
  });
const reveal = async (id: string, userCall = call) =>
  (await userCall("clientPasswords.revealPassword", { id })).password;
const listLogEntries = async (entityId: string) =>
  (await call("auditLog.list", { entityType: "clientPassword", entityId, limit: 100 })).items;

test("only a reveal returns a password, and each one is logged without changing the password's age", async () => {
  const { id, updatedAt } = await createPassword();
  expect(await reveal(id)).toBe(SECRET);
  await call("clientPasswords.update", { id, remark: "OTP goes to Rekha" });
  expect(await reveal(id)).toBe(SECRET);
  const changed = await call("clientPasswords.update", { id, password: "Next#1" });
  expect(await reveal(id)).toBe("Next#1");
  expect(changed.updatedAt > updatedAt).toBe(true);
  expect(await call("clientPasswords.get", { id })).toEqual(changed);
  expect((await listLogEntries(id)).map(({ summary }) => summary)).toEqual([
    "revealed the password of GST Portal for Silk House",
    "changed the password of GST Portal for Silk House",
    "revealed the password of GST Portal for Silk House",
    "changed the details of GST Portal for Silk House",
    "revealed the password of GST Portal for Silk House",
    "added the password of GST Portal for Silk House",
  ]);

  const { dataFolder } = server.context.settings;
  const files = readdirSync(dataFolder, { recursive: true, withFileTypes: true }).filter((file) =>
    file.isFile(),
  );
  expect(files.length).toBeGreaterThan(1);
  for (const { parentPath, name } of files) {
    const content = readFileSync(join(parentPath, name));
    for (const secret of [SECRET.trim(), "Next#1"]) expect(content.includes(secret), name).toBe(false);
  }
});

test("the encrypted password is erased when its record or client is deleted", async () => {
  const other = await client("Jute House");
  const ids = [(await createPassword()).id, (await createPassword({ clientId: other.id })).id];
  const firm = server.context.store.firm(user.tenantId!, { id: null, now: server.context.clock.now });
  const listEncryptedLengths = () =>
    ids.map((id) => firm.getIncludingDeleted("clientPasswords", id)?.sealed?.length);
  expect(listEncryptedLengths()).toEqual([expect.any(Number), expect.any(Number)]);
  await call("clientPasswords.delete", { id: ids[0] });
  await call("clients.delete", { id: other.id });
  expect(listEncryptedLengths()).toEqual([undefined, undefined]);
});

test("masked passwords need the right to reveal them, and stay readable after their creator has left", async () => {
  const manager = await server.hire(user, "Manager", "Mira Shah");
  const employee = await server.hire(user, "Employee", "Eka Das");
  const { id } = await manager.call("clientPasswords.create", {
    clientId,
    masterId: gst.id,
    username: "silk",
    password: SECRET,
  });
  const dsc = await call("dsc.create", {
    clientId,
    dscType: "Organisational DSC",
    displayId: "DSC-1044",
    holderName: "Silk House",
    expiryDate: "2028-01-01",
    dscClass: "Class 3",
    password: "4711",
  });
  await expect(reveal(id, employee.call)).rejects.toThrow("forbidden");
  await expect(employee.call("dsc.revealPassword", { id: dsc.id })).rejects.toThrow("forbidden");
  await call("settings.set", { key: "access_controls", scope: "tenant", value: { passwordMasking: false } });
  expect(await reveal(id, employee.call)).toBe(SECRET);
  expect(await employee.call("dsc.revealPassword", { id: dsc.id })).toEqual({ password: "4711" });

  await call("team.deactivate", { id: manager.user.id });
  expect(await reveal(id)).toBe(SECRET);

  const value = { clientAccessRestriction: "assigned" };
  await call("settings.set", { key: "access_controls", scope: "tenant", value });
  await expect(employee.call("clientPasswords.list", { clientId })).rejects.toThrow("isn't among");
});

test('with scope "own", users can reveal the passwords of their clients and of clients with their open tasks', async () => {
  await call("settings.set", { key: "access_controls", scope: "tenant", value: {} });
  const grant = (action: "view" | "reveal") => ({ module: "passwords", action, scope: "own" }) as const;
  const grants = [
    { module: "clients", action: "view", scope: "own" } as const,
    grant("view"),
    grant("reveal"),
  ];
  await call("roles.create", { name: "Own passwords", grants });
  const nisha = await server.hire(user, "Own passwords", "Nisha Jain");
  const { id } = await createPassword();
  expect(await nisha.call("clientPasswords.get", { id })).toMatchObject({ username: "silk" });
  await expect(reveal(id, nisha.call)).rejects.toThrow("You can't see the passwords of this client.");
  const task = await call("tasks.create", {
    ...{ clientId, name: "GSTR-3B", startDate: "2027-01-05", reviewerIds: [nisha.user.id] },
  });
  for (const clientAccessRestriction of ["assigned", "all"]) {
    await call("settings.set", {
      key: "access_controls",
      scope: "tenant",
      value: { clientAccessRestriction },
    });
    expect(await reveal(id, nisha.call)).toBe(SECRET);
  }
  await call("tasks.updateStatus", { id: task.id, status: "Completed" });
  await expect(reveal(id, nisha.call)).rejects.toThrow("forbidden");
  await call("clientAssignees.add", { clientId, userId: nisha.user.id, role: "Assignee" });
  expect(await reveal(id, nisha.call)).toBe(SECRET);
});

test("a task gives access to its client's passwords only if a colleague has assigned the user to it", async () => {
  const { id: silkMillsId } = await client("Silk Mills");
  const { id } = await createPassword({ clientId: silkMillsId });
  const grants = (["passwords:reveal", "task:create", "task:edit", "task:view", "clients:view"] as const).map(
    (right) => {
      const [module, action] = right.split(":") as ["task", "edit"];
      return { module, action, scope: module === "task" ? ("all" as const) : ("own" as const) };
    },
  );
  await call("roles.create", { name: "All tasks", grants });
  const tara = await server.hire(user, "All tasks", "Tara Sen");
  const task = { clientId: silkMillsId, name: "GSTR-3B", startDate: "2027-01-05", assigneeIds: [user.id] };
  const { id: taskId } = await tara.call("tasks.create", { ...task, assigneeIds: [tara.user.id] });
  await expect(reveal(id, tara.call)).rejects.toThrow("forbidden");
  const assignTo = (userCall: typeof call, ...assigneeIds: string[]) =>
    userCall("tasks.updateAssignment", { id: taskId, assigneeIds });
  await assignTo(call, user.id);
  await assignTo(tara.call, user.id, tara.user.id);
  await expect(reveal(id, tara.call)).rejects.toThrow("forbidden");
  await assignTo(call, user.id);
  await assignTo(call, user.id, tara.user.id);
  await assignTo(tara.call, tara.user.id);
  expect(await reveal(id, tara.call)).toBe(SECRET);
  await assignTo(call, user.id, tara.user.id);
  server.context.store.prepare("UPDATE audit SET metadata = json_remove(metadata, '$.putOn')").run();
  expect(await reveal(id, tara.call)).toBe(SECRET);
});

test("a link that equals the portal's link follows its changes", async () => {
  const customsPortal = await call("passwordMasters.create", {
    name: "Customs",
    link: "https://customs.example",
  });
  const createAndGetStatus = async (fields: object) =>
    (await createPassword({ masterId: customsPortal.id, ...fields })).linkStatus;
  expect(await createAndGetStatus({ link: "https://customs.example" })).toBe("Auto");
  expect(await createAndGetStatus({ link: "https://customs.example/login" })).toBe("Manual");
  expect(await createAndGetStatus({})).toBe("Manual");
  await call("passwordMasters.update", {
    id: customsPortal.id,
    name: "Customs",
    link: "https://icegate.example",
  });
  const { items } = await call("clientPasswords.list", {});
  expect(items.filter(({ masterId }) => masterId === customsPortal.id).map(({ link }) => link)).toEqual([
    "https://icegate.example",
    "https://customs.example/login",
    undefined,
  ]);
  await call("passwordMasters.update", { id: customsPortal.id, name: "Customs" });
  expect((await listPortals()).find(({ id }) => id === customsPortal.id)).not.toHaveProperty("link");
  expect(await createAndGetStatus({})).toBe("Manual");
});

test("every firm has the default portals, and a restart adds missing ones", async () => {
  const newFirm = await server.openFirm("Shah & Co.", "mira@shah.example");
  const listPortalNames = async () =>
    (await newFirm.call("passwordMasters.list", {})).items.map(({ name }) => name).join(", ");
  const DEFAULT_PORTALS = "EPFO Employer, GST Portal, Income Tax e-Filing, MCA V3, TRACES";
  expect(await listPortalNames()).toBe(DEFAULT_PORTALS);
  const firm = server.context.store.firm(newFirm.user.tenantId!, { id: null, now: server.context.clock.now });
  for (const { id } of firm.list("passwordMasters")) firm.deletePermanently("passwordMasters", id);
  await server.restart(() => expect(listPortalNames()).rejects.toThrow("fetch failed"));
  expect(await listPortalNames()).toBe(DEFAULT_PORTALS);
});

test("default portals can't be changed, and portals with passwords can't be deleted", async () => {
  await expect(call("passwordMasters.delete", { id: gst.id })).rejects.toThrow("conflict");
  await expect(call("passwordMasters.update", { id: gst.id, name: "VAT" })).rejects.toThrow("conflict");
  const manager = await server.hire(user, "Manager", "Nisha Shah");
  const { id } = await manager.call("passwordMasters.create", { name: "Property Tax" });
  await expect(manager.call("passwordMasters.delete", { id })).rejects.toThrow("forbidden");
  const usingPassword = await createPassword({ masterId: id });
  await expect(call("passwordMasters.delete", { id })).rejects.toThrow(
    "conflict: Property Tax can't be deleted, because 1 password uses it. Choose another portal there first.",
  );
  await call("clientPasswords.delete", { id: usingPassword.id });
  await call("passwordMasters.delete", { id });
});
