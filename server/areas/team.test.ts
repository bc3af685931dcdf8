import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();

test("staff is read by who may, as far as the scope goes; everybody reads whom to give work to", async () => {
  const { call, user } = await server.openFirm("Rao & Co.", "asha@rao.example");
  const lead = await server.hire(user, "Employee", "Lena Lead");
  const junior = await server.hire(user, "Employee", "Jai Junior", lead.user.id);
  const names = async (list: typeof call, q?: string) =>
    (await list("team.list", { q })).items.map(({ firstName }) => firstName);
  expect(await names(call)).toEqual(["Asha", "Jai", "Lena"]);
  expect(await names(call, "junior")).toEqual(["Jai"]);
  expect(await call("team.get", { id: junior.user.id })).toMatchObject({ reportingToName: "Lena Lead" });

  await expect(lead.call("team.list", {})).rejects.toThrow("forbidden");
  expect((await lead.call("team.listAssignableUsers", {})).items).toHaveLength(3);
  const employee = (await call("roles.list", {})).find(({ name }) => name === "Employee")!;
  const grants = [{ module: "team", action: "view", scope: "team" as const }];
  await call("roles.update", { id: employee.id, grants });
  // After the owner has read the same.
  expect([await names(call), await names(lead.call)]).toEqual([
    ["Asha", "Jai", "Lena"],
    ["Jai", "Lena"],
  ]);
  await expect(lead.call("team.get", { id: user.id })).rejects.toThrow("not_found");
});
