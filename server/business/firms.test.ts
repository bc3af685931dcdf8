import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();

test("the next start adds the rights to a new module, but no rights that the firm has removed", async () => {
  const { user } = await server.openFirm("Rao & Co.", "asha@rao.example");
  const { store, clock } = server.context;
  const firm = store.firm(user.tenantId!, { id: null, now: clock.now });
  // Simulate a firm from a version that didn't have the module "dsc" yet.
  const record = store.server.get("firms", firm.id)!;
  store.server.write("firms", { ...record, modules: record.modules.filter((module) => module !== "dsc") });
  for (const role of firm.list("roles")) {
    const removedModules = role.name === "Admin" ? ["dsc"] : ["dsc", "invoices"];
    firm.write("roles", {
      ...role,
      grants: role.grants.filter(({ module }) => !removedModules.includes(module)),
    });
  }

  await server.restart(async () => {});
  const roles = server.context.store.firm(firm.id, { id: null, now: clock.now }).list("roles");
  const rights = roles.map(({ name, grants }) => {
    const countGrants = (module: string) => grants.filter((grant) => grant.module === module).length;
    return [name, countGrants("dsc"), countGrants("invoices")];
  });
  expect(rights).toEqual([
    ["Admin", 8, 8],
    ["Articleship Trainee", 1, 0],
    ["Employee", 1, 0],
    ["Manager", 8, 0],
  ]);
});
