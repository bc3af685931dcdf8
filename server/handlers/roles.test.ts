import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { Input } from "@/contract/registry";

type Grants = Input<"roles.create">["grants"];

const server = await startTestServer();
const owner = await server.openFirm("Rao & Co.", "asha@rao.example");

const grantsOf = async (name: string): Promise<{ id: string; grants: Grants }> => {
  const { id, permissions } = (await owner.call("roles.list", {})).find((role) => role.name === name)!;
  const grants = Object.entries(permissions).flatMap(([module, actions]) =>
    Object.entries(actions).map(([action, scope]) => ({ module, action, scope })),
  );
  return { id, grants };
};
const settings = { module: "settings", action: "manage" };
const seeClients = { module: "clients", action: "view" };

await owner.call("roles.create", {
  name: "Office manager",
  grants: [settings, { ...seeClients, scope: "team" }],
});
const { call: manager } = await server.hire(owner.user, "Office manager", "Mira Mehta");

test("nobody grants what he doesn't hold, or wider than he holds it", async () => {
  const create = (name: string, ...grants: Grants) => manager("roles.create", { name, grants });
  await create("Reception", settings, { ...seeClients, scope: "team" });
  await create("Trainee", { ...seeClients, scope: "own" });
  await expect(create("Sales", { module: "leads", action: "view" })).rejects.toThrow('"View" on leads');
  await expect(create("Partner", seeClients)).rejects.toThrow('"View" on clients for all records');
  await expect(
    owner.call("roles.create", { name: "A", grants: [{ module: "*", action: "*" }] }),
  ).rejects.toThrow("validation_failed");
});

test("a save is judged by what it changes, not by what it repeats", async () => {
  const { id, grants } = await grantsOf("Employee");
  const update = (description: string, changed: Grants) =>
    manager("roles.update", { id, description, grants: changed });
  await update("All they had", grants);
  await update("Less than they had", grants.slice(1));
  await expect(
    update(
      "More than they had",
      grants.map((grant) => ({ ...grant, scope: "team" })),
    ),
  ).rejects.toThrow("forbidden");
});

test("nobody changes the role he has, and only an Admin what Admins may do; the owner changes any", async () => {
  const own = await grantsOf("Office manager");
  await manager("roles.update", { ...own, description: "Runs the office" });
  await expect(manager("roles.update", { ...own, grants: [] })).rejects.toThrow("his own rights");
  const admin = await grantsOf("Admin");
  await expect(manager("roles.update", { ...admin, grants: [] })).rejects.toThrow("Only an Admin");
  await owner.call("roles.update", { ...admin, grants: admin.grants.slice(1) });
});
