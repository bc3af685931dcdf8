import { areas } from "@server/areas";
import { EVERYTHING } from "@server/store/sight";
import { tableNames } from "@server/store/tables";
import { DEVICE, startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { operationRegistry } from "@/contract/registry";
import { guestOf } from "./portal";

const server = await startTestServer();
const { call, client, user, accessToken } = await server.openFirm("Rao & Co.", "asha@rao.example");

const file = { mimeType: "text/plain", base64Data: Buffer.from("Sales").toString("base64") };
/** A client with a record of each kind, all of which name him. */
async function addClient(name: string) {
  const { id: clientId } = await client(name);
  await call("clientDocuments.upload", { ...file, clientId, fileName: name });
  await call("clientNotes.create", { clientId, body: name });
  const { id: taskId } = await call("tasks.create", { clientId, name, startDate: "2027-01-05" });
  const { items } = await call("taskDocumentRequests.create", { taskId, items: [{ name }] });
  return { id: clientId, requestId: items[0].id };
}
const silk = await addClient("Silk House");
const tapti = await addClient("Tapti Yarns");
const other = await addClient("Marudhar Marble");

const address = { firstName: "Vikram", lastName: "Desai", email: "Vikram@Desai.example" };
const contact = await call("clientContacts.create", { ...address, clientId: silk.id, hasPortalAccess: true });
const { id: groupId } = await call("clientGroups.create", { name: "Desai family", clientIds: [tapti.id] });
await call("clientGroups.createPortalContact", { ...address, groupId });
const session = await server.openPortal("vikram@desai.example");
const vikram = session.call;
const documentsOf = async ({ id: clientId }: typeof silk) =>
  (await vikram("portalDocuments.list", { clientId })).items.map(({ originalName }) => originalName);

test("a contact finds what lies under the clients that name him, of the tables that are for them, and nothing else", async () => {
  expect(session.identity.clients.map(({ businessName }) => businessName)).toEqual([
    "Silk House",
    "Tapti Yarns",
  ]);
  expect(await documentsOf(silk)).toEqual(["Silk House"]);
  expect(await documentsOf(tapti)).toEqual(["Tapti Yarns"]);
  await expect(documentsOf(other)).rejects.toThrow("not_found");

  const whole = server.desk.store.firm(user.tenantId!, { id: null, now: server.desk.clock.now });
  const shown = whole.within({ ...EVERYTHING, clients: guestOf(whole, "vikram@desai.example")!.clients });
  const tablesWith = (firm: typeof shown, name: string) =>
    tableNames.filter((table) => JSON.stringify(firm.list(table)).includes(name));
  const all = ["clients", "clientNotes", "clientDocuments", "tasks", "taskDocumentRequests"];
  expect(tablesWith(whole, "Marudhar")).toEqual(all);
  expect(tablesWith(shown, "Marudhar")).toEqual([]);
  expect(tablesWith(shown, "Silk")).toEqual(all.filter((table) => table !== "clientNotes"));
  expect(shown.get("taskDocumentRequests", other.requestId)).toBeUndefined();
  expect(shown.search("clients", "a").map(({ businessName }) => businessName)).toEqual(["Tapti Yarns"]);
  expect(shown.list("staff")).toEqual([]);
});

test("what he changes lies under his clients, and stands in the log under his name", async () => {
  const submit = ({ id }: typeof silk, { requestId }: typeof silk) =>
    vikram("portalTaskDocumentRequests.submit", {
      ...file,
      clientId: id,
      id: requestId,
      fileName: "Sales.txt",
    });
  await expect(submit(silk, other)).rejects.toThrow("not_found");
  await expect(submit(other, silk)).rejects.toThrow("not_found");
  await expect(submit(tapti, silk)).rejects.toThrow("not_found");
  expect(await submit(silk, silk)).toMatchObject({ received: true, clientDocumentName: "Sales.txt" });
  const { items } = await call("auditLog.listActivity", { q: "vikram desai (client)" });
  expect(items.map(({ actorName, summary }) => `${actorName} ${summary}`)).toEqual([
    "Vikram Desai (client) handed in Silk House for the task Silk House",
    "Vikram Desai (client) added the document Sales.txt to Silk House",
  ]);
});

test("the portal opens nothing of the staff's, and they open nothing of the portal's", async () => {
  const statusFor = async (token: string, id: string) => {
    const { method, path } = operationRegistry.get(id)!;
    const headers = { authorization: `Bearer ${token}` };
    return (await fetch(server.address + path, { method, headers })).status;
  };
  for (const [id, answer] of Object.entries(areas)) {
    if (answer?.right === "nobody") continue;
    const token = answer?.right === "portal" ? accessToken : session.accessToken;
    expect([id, await statusFor(token, id)]).toEqual([id, 403]);
  }
  expect((await server.listen(session.accessToken)).endedBy()).toBe("io server disconnect");

  const { refreshToken } = session;
  await expect(server.as()("auth.refresh", { refreshToken })).rejects.toThrow("sign in again");
  await server.as()("auth.logout", { refreshToken });
  expect(await server.as()("clientAuth.refresh", { refreshToken })).toHaveProperty("accessToken");
  const staff = await server.signIn("asha@rao.example");
  await expect(server.as()("clientAuth.refresh", staff)).rejects.toThrow("sign in again");
});

test("a tab that is switched off and access that is taken away refuse at once", async () => {
  const choose = (value: object) =>
    call("settings.set", { key: "client_portal.access", scope: "tenant", value });
  await choose({ documents: false });
  await expect(documentsOf(silk)).rejects.toThrow("forbidden: This part of the portal is switched off.");
  const { access } = await vikram("clientAuth.me", {});
  expect(Object.values(access)).toEqual(Array(18).fill(false));
  await choose({ documents: true });
  expect(await documentsOf(silk)).toHaveLength(2);

  const { server: records } = server.desk.store;
  const firm = records.need("firms", user.tenantId!);
  records.write("firms", { ...firm, status: "suspended" });
  await expect(documentsOf(silk)).rejects.toMatchObject({ status: 401 });
  records.write("firms", firm);

  await call("clientContacts.update", { id: contact.id, hasPortalAccess: false });
  await expect(documentsOf(silk)).rejects.toThrow("not_found");
  expect(await documentsOf(tapti)).toHaveLength(1);
  await call("clientGroups.unlinkClient", { groupId, clientId: tapti.id });
  await expect(documentsOf(tapti)).rejects.toMatchObject({ status: 401 });
  await expect(
    server.as()("clientAuth.requestOtp", { email: address.email, deviceId: DEVICE }),
  ).rejects.toThrow("No client portal opens");
  // Whoever was signed in before it closed doesn't come back by himself.
  await call("clientContacts.update", { id: contact.id, hasPortalAccess: true });
  await expect(documentsOf(silk)).rejects.toMatchObject({ status: 401 });
});

test("without an address for the portal no mail leads to one, and a client's answer reaches who wrote to him", async () => {
  const bare = await startTestServer({ portalAddress: undefined });
  const firm = await bare.openFirm("Mehta & Co.", "nisha@mehta.example");
  const { id: clientId } = await firm.client("Silk House");
  await firm.call("clientContacts.create", { ...address, clientId, hasPortalAccess: true });
  await bare.openPortal("vikram@desai.example");
  expect(bare.lastMessage()).not.toMatch(/href|Open the portal/);

  const { id: taskId } = await firm.call("tasks.create", {
    clientId,
    name: "GSTR-9",
    startDate: "2027-01-05",
  });
  const mail = { taskId, to: ["office@silk.example"], subject: "Documents", body: "Please reply." };
  await firm.call("taskDocumentRequests.sendEmail", mail);
  expect(bare.lastMessage()).toContain("\nReply-To: nisha@mehta.example\n");
  expect(bare.lastMessage()).not.toMatch(/href|Submit documents/);
});
