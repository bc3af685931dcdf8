import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const firm = await server.openFirm("Rao & Co.", "asha@rao.example");

const addContact = (clientId: string, firstName: string, fields = {}) =>
  firm.call("clientContacts.create", { clientId, firstName, ...fields });
const listFirstNames = async (clientId: string) =>
  (await firm.call("clientContacts.list", { clientId })).items.map(({ firstName }) => firstName);

test("a client has at most one primary contact, who is listed first", async () => {
  const { id } = await firm.client("Asha Trust");
  const other = await firm.client("Other Trust");
  await addContact(other.id, "Elsewhere", { isPrimary: true });
  await addContact(id, "Vikram", { isPrimary: true });
  const rekha = await addContact(id, "Rekha");
  await addContact(id, "Anil");
  expect(await listFirstNames(id)).toEqual(["Vikram", "Anil", "Rekha"]);
  await firm.call("clientContacts.update", { id: rekha.id, isPrimary: true });
  expect(await listFirstNames(id)).toEqual(["Rekha", "Anil", "Vikram"]);
  const { items } = await firm.call("clientContacts.list", { clientId: id });
  expect(items.filter(({ isPrimary }) => isPrimary)).toHaveLength(1);
  expect((await firm.call("clientContacts.list", { clientId: other.id })).items[0].isPrimary).toBe(true);
});

test("only a contact with an e-mail address has portal access", async () => {
  const client = await firm.client("Asha Trust");
  const { id } = await addContact(client.id, "Rekha");
  const updateContact = (changes: object) => firm.call("clientContacts.update", { id, ...changes });
  await expect(updateContact({ hasPortalAccess: true })).rejects.toMatchObject({
    error: {
      code: "validation_failed",
      fieldErrors: { email: [expect.stringContaining("email is required")] },
    },
  });
  await updateContact({ email: "rekha@trust.example" });
  expect(await updateContact({ hasPortalAccess: true })).toMatchObject({ hasPortalAccess: true });
  await expect(updateContact({ email: null })).rejects.toThrow("email is required");
  expect(await updateContact({ email: null, hasPortalAccess: false })).not.toHaveProperty("email");
});

test("the search finds contacts of all clients that aren't deleted, with the client's name", async () => {
  const client = await firm.client("Solanki Trust");
  const deleted = await firm.client("Old Trust");
  const details = {
    middleName: "K.",
    lastName: "Solanki",
    din: "06214478",
    pan: "ABCPS1234F",
    mobile: "99790 25516",
  };
  await addContact(client.id, "Devika", details);
  await addContact(deleted.id, "Devika", details);
  await firm.call("clients.delete", { id: deleted.id });
  for (const q of ["devika solanki", "06214478", "abcps", "99790"]) {
    const { items } = await firm.call("clientContacts.search", { q });
    expect(items, q).toMatchObject([{ firstName: "Devika", clientName: "Solanki Trust" }]);
  }
  for (let i = 0; i < 21; i++) await addContact(client.id, `Nephew ${i}`);
  expect((await firm.call("clientContacts.search", { q: "nephew" })).items).toHaveLength(20);
});

test("users can't change contacts that they added once they are removed from the client", async () => {
  const { call, user } = firm;
  const grants = (["view", "edit"] as const).map((action) => {
    return { module: "clients", action, scope: "own" } as const;
  });
  await call("roles.create", { name: "Own clients", grants });
  const zoya = await server.hire(user, "Own clients", "Zoya Khan");
  const { id: clientId } = await firm.client("Silk House");
  const assignment = { clientId, userId: zoya.user.id, role: "Assignee" } as const;
  const { id: assignmentId } = await call("clientAssignees.add", assignment);
  const { id } = await zoya.call("clientContacts.create", { clientId, firstName: "Mira" });
  await zoya.call("clientContacts.update", { id, lastName: "Shah" });
  await call("clientAssignees.remove", { id: assignmentId });
  const refused = "You can see Silk House, but not change it.";
  const portalAccess = { id, email: "zoya@khan.example", hasPortalAccess: true };
  await expect(zoya.call("clientContacts.update", portalAccess)).rejects.toThrow(refused);
  await expect(zoya.call("clientContacts.delete", { id })).rejects.toThrow(refused);
});
