import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { Input } from "@/contract/registry";

type Grants = Input<"roles.create">["grants"];

const server = await startTestServer();
const owner = await server.openFirm("Rao & Co.", "asha@rao.example");

const getRole = async (name: string): Promise<{ id: string; grants: Grants }> => {
  const { id, permissions } = (await owner.call("roles.list", {})).find((role) => role.name === name)!;
  const grants = Object.entries(permissions).flatMap(([module, actions]) =>
    Object.entries(actions).map(([action, scope]) => ({ module, action, scope })),
  );
  return { id, grants };
};
const settings = { module: "settings", action: "manage" };
const viewClients = { module: "clients", action: "view" };

await owner.call("roles.create", {
  name: "Office manager",
  grants: [settings, { ...viewClients, scope: "team" }],
});
const { call: callAsManager } = await server.hire(owner.user, "Office manager", "Mira Mehta");

test("users can grant only rights that they have, with the same scope at most", async () => {
  const create = (name: string, ...grants: Grants) => callAsManager("roles.create", { name, grants });
  await create("Reception", settings, { ...viewClients, scope: "team" });
  await create("Trainee", { ...viewClients, scope: "own" });
  await expect(create("Sales", { module: "leads", action: "view" })).rejects.toThrow('"View" on leads');
  await expect(create("Partner", viewClients)).rejects.toThrow('"View" on clients for all records');
  await expect(
    owner.call("roles.create", { name: "A", grants: [{ module: "*", action: "*" }] }),
  ).rejects.toThrow("validation_failed");
});

test("a user can save a role with rights that they don't have if these rights don't change", async () => {
  const { id, grants } = await getRole("Employee");
  const update = (description: string, newGrants: Grants) =>
    callAsManager("roles.update", { id, description, grants: newGrants });
  await update("All they had", grants);
  await update("Less than they had", grants.slice(1));
  await expect(
    update(
      "More than they had",
      grants.map((grant) => ({ ...grant, scope: "team" })),
    ),
  ).rejects.toThrow("forbidden");
});

test("users can't change their own role, only Admins can change the role Admin, and the owner can change any", async () => {
  const ownRole = await getRole("Office manager");
  await callAsManager("roles.update", { ...ownRole, description: "Runs the office" });
  await expect(callAsManager("roles.update", { ...ownRole, grants: [] })).rejects.toThrow("your own rights");
  const adminRole = await getRole("Admin");
  await expect(callAsManager("roles.update", { ...adminRole, grants: [] })).rejects.toThrow("Only an Admin");
  await owner.call("roles.update", { ...adminRole, grants: adminRole.grants.slice(1) });
});
