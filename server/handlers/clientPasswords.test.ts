import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const { call, user, client } = await server.openFirm("Rao & Co.", "asha@rao.example");
const { id: clientId } = await client("Silk House");
const portals = async () => (await call("passwordMasters.list", {})).items;
const [gst] = (await portals()).filter(({ name }) => name === "GST Portal");

const SECRET = " Tana-Bana#1108 ";
const store = (fields = {}) =>
  call("clientPasswords.create", {
    clientId,
    masterId: gst.id,
    username: "silk",
    password: SECRET,
    ...fields,
  });
const reveal = async (id: string, as = call) => (await as("clientPasswords.revealPassword", { id })).password;
const history = async (entityId: string) =>
  (await call("auditLog.list", { entityType: "clientPassword", entityId, limit: 100 })).items;

test("a password is told by a reveal alone, which stands in the log and leaves its age", async () => {
  const { id, updatedAt } = await store();
  expect(await reveal(id)).toBe(SECRET);
  await call("clientPasswords.update", { id, remark: "OTP goes to Rekha" });
  expect(await reveal(id)).toBe(SECRET);
  const changed = await call("clientPasswords.update", { id, password: "Next#1" });
  expect(await reveal(id)).toBe("Next#1");
  expect(changed.updatedAt > updatedAt).toBe(true);
  expect(await call("clientPasswords.get", { id })).toEqual(changed);
  expect((await history(id)).map(({ summary }) => summary)).toEqual([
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

test("with its record, or its client, the password is erased", async () => {
  const other = await client("Jute House");
  const ids = [(await store()).id, (await store({ clientId: other.id })).id];
  const firm = server.context.store.firm(user.tenantId!, { id: null, now: server.context.clock.now });
  const sealed = () => ids.map((id) => firm.getIncludingDeleted("clientPasswords", id)?.sealed?.length);
  expect(sealed()).toEqual([expect.any(Number), expect.any(Number)]);
  await call("clientPasswords.delete", { id: ids[0] });
  await call("clients.delete", { id: other.id });
  expect(sealed()).toEqual([undefined, undefined]);
});

test("revealing takes its own right while passwords are masked, and goes on when their creator has left", async () => {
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

test("who may reveal for his own opens the passwords of his clients, and of those on whose open tasks he works", async () => {
  await call("settings.set", { key: "access_controls", scope: "tenant", value: {} });
  const grant = (action: "view" | "reveal") => ({ module: "passwords", action, scope: "own" }) as const;
  const grants = [
    { module: "clients", action: "view", scope: "own" } as const,
    grant("view"),
    grant("reveal"),
  ];
  await call("roles.create", { name: "Own passwords", grants });
  const nisha = await server.hire(user, "Own passwords", "Nisha Jain");
  const { id } = await store();
  expect(await nisha.call("clientPasswords.get", { id })).toMatchObject({ username: "silk" });
  await expect(reveal(id, nisha.call)).rejects.toThrow("whose passwords you may reveal");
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

test("a task opens its client's passwords only for those whom a colleague has put on it", async () => {
  const { id: silk } = await client("Silk Mills");
  const { id } = await store({ clientId: silk });
  const grants = (["passwords:reveal", "task:create", "task:edit", "task:view", "clients:view"] as const).map(
    (right) => {
      const [module, action] = right.split(":") as ["task", "edit"];
      return { module, action, scope: module === "task" ? ("all" as const) : ("own" as const) };
    },
  );
  await call("roles.create", { name: "All tasks", grants });
  const tara = await server.hire(user, "All tasks", "Tara Sen");
  const task = { clientId: silk, name: "GSTR-3B", startDate: "2027-01-05", assigneeIds: [user.id] };
  const { id: taskId } = await tara.call("tasks.create", { ...task, assigneeIds: [tara.user.id] });
  await expect(reveal(id, tara.call)).rejects.toThrow("forbidden");
  const put = (as: typeof call, ...assigneeIds: string[]) =>
    as("tasks.updateAssignment", { id: taskId, assigneeIds });
  await put(call, user.id);
  await put(tara.call, user.id, tara.user.id);
  await expect(reveal(id, tara.call)).rejects.toThrow("forbidden");
  await put(call, user.id);
  await put(call, user.id, tara.user.id);
  await put(tara.call, tara.user.id);
  expect(await reveal(id, tara.call)).toBe(SECRET);
  await put(call, user.id, tara.user.id);
  server.context.store.prepare("UPDATE audit SET metadata = json_remove(metadata, '$.putOn')").run();
  expect(await reveal(id, tara.call)).toBe(SECRET);
});

test("a link is the portal's own as long as both are the same, and follows it", async () => {
  const own = await call("passwordMasters.create", { name: "Customs", link: "https://customs.example" });
  const status = async (fields: object) => (await store({ masterId: own.id, ...fields })).linkStatus;
  expect(await status({ link: "https://customs.example" })).toBe("Auto");
  expect(await status({ link: "https://customs.example/login" })).toBe("Manual");
  expect(await status({})).toBe("Manual");
  await call("passwordMasters.update", { id: own.id, name: "Customs", link: "https://icegate.example" });
  const { items } = await call("clientPasswords.list", {});
  expect(items.filter(({ masterId }) => masterId === own.id).map(({ link }) => link)).toEqual([
    "https://icegate.example",
    "https://customs.example/login",
    undefined,
  ]);
  await call("passwordMasters.update", { id: own.id, name: "Customs" });
  expect((await portals()).find(({ id }) => id === own.id)).not.toHaveProperty("link");
  expect(await status({})).toBe("Manual");
});

test("every firm has the default portals, also one that is older than they are", async () => {
  const young = await server.openFirm("Shah & Co.", "mira@shah.example");
  const named = async () =>
    (await young.call("passwordMasters.list", {})).items.map(({ name }) => name).join(", ");
  const DEFAULTS = "EPFO Employer, GST Portal, Income Tax e-Filing, MCA V3, TRACES";
  expect(await named()).toBe(DEFAULTS);
  const firm = server.context.store.firm(young.user.tenantId!, { id: null, now: server.context.clock.now });
  for (const { id } of firm.list("passwordMasters")) firm.deletePermanently("passwordMasters", id);
  await server.restart(() => expect(named()).rejects.toThrow("fetch failed"));
  expect(await named()).toBe(DEFAULTS);
});

test("default portals stay as they are, and those in use stay", async () => {
  await expect(call("passwordMasters.delete", { id: gst.id })).rejects.toThrow("conflict");
  await expect(call("passwordMasters.update", { id: gst.id, name: "VAT" })).rejects.toThrow("conflict");
  const manager = await server.hire(user, "Manager", "Nisha Shah");
  const { id } = await manager.call("passwordMasters.create", { name: "Property Tax" });
  await expect(manager.call("passwordMasters.delete", { id })).rejects.toThrow("forbidden");
  const used = await store({ masterId: id });
  await expect(call("passwordMasters.delete", { id })).rejects.toThrow(
    "conflict: 1 password uses Property Tax. Choose another portal there first.",
  );
  await call("clientPasswords.delete", { id: used.id });
  await call("passwordMasters.delete", { id });
});
