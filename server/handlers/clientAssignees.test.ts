import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();

test("a staff member can be assigned to a client once in each role", async () => {
  const { call, client, user } = await server.openFirm("Rao & Co.", "asha@rao.example");
  const { user: zoya } = await server.hire(user, "Employee", "Zoya Khan");
  const silk = await client("Silk House");
  const cotton = await client("Cotton House");
  const assign = ({ id: clientId }: { id: string }, userId: string, role: "Assignee" | "Auditor") =>
    call("clientAssignees.add", { clientId, userId, role });

  const first = await assign(silk, zoya.id, "Assignee");
  expect(first).toMatchObject({ firstName: "Zoya", designation: "Associate", teamRole: "Employee" });
  expect(await assign(silk, zoya.id, "Assignee")).toEqual(first);
  await assign(silk, zoya.id, "Auditor");
  await assign(silk, user.id, "Assignee");
  await assign(cotton, zoya.id, "Assignee");
  await expect(assign(silk, silk.id, "Assignee")).rejects.toThrow("not_found");

  const { items } = await call("clientAssignees.list", { clientId: silk.id });
  expect(items.map(({ firstName }) => firstName)).toEqual(["Asha", "Zoya", "Zoya"]);
  const listClientNames = async (userId: string) =>
    (await call("clientAssignees.listByUser", { userId })).items.map(({ businessName }) => businessName);
  expect(await listClientNames(zoya.id)).toEqual(["Cotton House", "Silk House", "Silk House"]);
  await call("clientAssignees.remove", { id: first.id });
  await call("clients.delete", { id: cotton.id });
  expect(await listClientNames(zoya.id)).toEqual(["Silk House"]);
});
