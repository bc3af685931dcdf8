import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const firm = await server.openFirm("Rao & Co.", "asha@rao.example");

const add = (clientId: string, firstName: string, fields = {}) =>
  firm.call("clientContacts.create", { clientId, firstName, ...fields });
const firstNames = async (clientId: string) =>
  (await firm.call("clientContacts.list", { clientId })).items.map(({ firstName }) => firstName);

test("a client has one primary contact, who comes first", async () => {
  const { id } = await firm.client("Asha Trust");
  const other = await firm.client("Other Trust");
  await add(other.id, "Elsewhere", { isPrimary: true });
  await add(id, "Vikram", { isPrimary: true });
  const rekha = await add(id, "Rekha");
  await add(id, "Anil");
  expect(await firstNames(id)).toEqual(["Vikram", "Anil", "Rekha"]);
  await firm.call("clientContacts.update", { id: rekha.id, isPrimary: true });
  expect(await firstNames(id)).toEqual(["Rekha", "Anil", "Vikram"]);
  const { items } = await firm.call("clientContacts.list", { clientId: id });
  expect(items.filter(({ isPrimary }) => isPrimary)).toHaveLength(1);
  expect((await firm.call("clientContacts.list", { clientId: other.id })).items[0].isPrimary).toBe(true);
});

test("only a contact with an e-mail address has portal access", async () => {
  const client = await firm.client("Asha Trust");
  const { id } = await add(client.id, "Rekha");
  const change = (changes: object) => firm.call("clientContacts.update", { id, ...changes });
  await expect(change({ hasPortalAccess: true })).rejects.toMatchObject({
    error: {
      code: "validation_failed",
      fieldErrors: { email: [expect.stringContaining("email is required")] },
    },
  });
  await change({ email: "rekha@trust.example" });
  expect(await change({ hasPortalAccess: true })).toMatchObject({ hasPortalAccess: true });
  await expect(change({ email: null })).rejects.toThrow("email is required");
  expect(await change({ email: null, hasPortalAccess: false })).not.toHaveProperty("email");
});

test("the search finds people of every client but deleted ones, with the client's name", async () => {
  const client = await firm.client("Solanki Trust");
  const deleted = await firm.client("Old Trust");
  const details = {
    middleName: "K.",
    lastName: "Solanki",
    din: "06214478",
    pan: "ABCPS1234F",
    mobile: "99790 25516",
  };
  await add(client.id, "Devika", details);
  await add(deleted.id, "Devika", details);
  await firm.call("clients.delete", { id: deleted.id });
  for (const q of ["devika solanki", "06214478", "abcps", "99790"]) {
    const { items } = await firm.call("clientContacts.search", { q });
    expect(items, q).toMatchObject([{ firstName: "Devika", clientName: "Solanki Trust" }]);
  }
  for (let i = 0; i < 21; i++) await add(client.id, `Nephew ${i}`);
  expect((await firm.call("clientContacts.search", { q: "nephew" })).items).toHaveLength(20);
});

test("who doesn't work for a client any more changes no contact that he has added", async () => {
  const { call, user } = firm;
  const grants = (["view", "edit"] as const).map((action) => {
    return { module: "clients", action, scope: "own" } as const;
  });
  await call("roles.create", { name: "Own clients", grants });
  const zoya = await server.hire(user, "Own clients", "Zoya Khan");
  const { id: clientId } = await firm.client("Silk House");
  const hers = { clientId, userId: zoya.user.id, role: "Assignee" } as const;
  const { id: assignmentId } = await call("clientAssignees.add", hers);
  const { id } = await zoya.call("clientContacts.create", { clientId, firstName: "Mira" });
  await zoya.call("clientContacts.update", { id, lastName: "Shah" });
  await call("clientAssignees.remove", { id: assignmentId });
  const refused = "You may see Silk House, but not change it.";
  const letIn = { id, email: "zoya@khan.example", hasPortalAccess: true };
  await expect(zoya.call("clientContacts.update", letIn)).rejects.toThrow(refused);
  await expect(zoya.call("clientContacts.delete", { id })).rejects.toThrow(refused);
});
