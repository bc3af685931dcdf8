import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();

test("a new module's rights come with the next start, and none that the firm took away", async () => {
  const { user } = await server.openFirm("Rao & Co.", "asha@rao.example");
  const { store, clock } = server.desk;
  const firm = store.firm(user.tenantId!, { id: null, now: clock.now });
  // The version before this one had no register of signatures.
  const record = store.server.get("firms", firm.id)!;
  store.server.write("firms", { ...record, modules: record.modules.filter((module) => module !== "dsc") });
  for (const role of firm.list("roles")) {
    const taken = role.name === "Admin" ? ["dsc"] : ["dsc", "invoices"];
    firm.write("roles", { ...role, grants: role.grants.filter(({ module }) => !taken.includes(module)) });
  }

  await server.restart(async () => {});
  const roles = server.desk.store.firm(firm.id, { id: null, now: clock.now }).list("roles");
  const rights = roles.map(({ name, grants }) => {
    const held = (module: string) => grants.filter((grant) => grant.module === module).length;
    return [name, held("dsc"), held("invoices")];
  });
  expect(rights).toEqual([
    ["Admin", 8, 8],
    ["Articleship Trainee", 1, 0],
    ["Employee", 1, 0],
    ["Manager", 8, 0],
  ]);
});
