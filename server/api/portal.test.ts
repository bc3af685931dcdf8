import { handlers } from "@server/handlers";
import { tableNames } from "@server/store/tables";
import { FULL_ACCESS } from "@server/store/visibility";
import { DEVICE_ID, startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { operationRegistry } from "@/contract/registry";
import { findPortalCaller } from "./portal";

const server = await startTestServer();
const { call, client, user, accessToken } = await server.openFirm("Rao & Co.", "asha@rao.example");

const file = { mimeType: "text/plain", base64Data: Buffer.from("Sales").toString("base64") };
/** Adds a client with a record of each kind, all of which contain the client's name. */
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
const listDocumentNames = async ({ id: clientId }: typeof silk) =>
  (await vikram("portalDocuments.list", { clientId })).items.map(({ originalName }) => originalName);

test("contacts see only records of their own clients, and only in tables that the portal shows", async () => {
  expect(session.identity.clients.map(({ businessName }) => businessName)).toEqual([
    "Silk House",
    "Tapti Yarns",
  ]);
  expect(await listDocumentNames(silk)).toEqual(["Silk House"]);
  expect(await listDocumentNames(tapti)).toEqual(["Tapti Yarns"]);
  await expect(listDocumentNames(other)).rejects.toThrow("not_found");

  const unrestricted = server.context.store.firm(user.tenantId!, { id: null, now: server.context.clock.now });
  const shown = unrestricted.withAccess({
    ...FULL_ACCESS,
    clients: findPortalCaller(unrestricted, "vikram@desai.example")!.clients,
  });
  const tablesWith = (firm: typeof shown, name: string) =>
    tableNames.filter((table) => JSON.stringify(firm.list(table)).includes(name));
  const all = ["clients", "clientNotes", "clientDocuments", "tasks", "taskDocumentRequests"];
  expect(tablesWith(unrestricted, "Marudhar")).toEqual(all);
  expect(tablesWith(shown, "Marudhar")).toEqual([]);
  expect(tablesWith(shown, "Silk")).toEqual(all.filter((table) => table !== "clientNotes"));
  expect(shown.get("taskDocumentRequests", other.requestId)).toBeUndefined();
  expect(shown.search("clients", "a").map(({ businessName }) => businessName)).toEqual(["Tapti Yarns"]);
  expect(shown.list("staff")).toEqual([]);
});

test("contacts can change only their own clients' records, and the audit log names them", async () => {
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
    "Vikram Desai (client) uploaded Silk House for the task Silk House",
    "Vikram Desai (client) added the document Sales.txt to Silk House",
  ]);
});

test("contacts can't use operations of staff members, and vice versa", async () => {
  const statusFor = async (token: string, id: string) => {
    const { method, path } = operationRegistry.get(id)!;
    const headers = { authorization: `Bearer ${token}` };
    return (await fetch(server.address + path, { method, headers })).status;
  };
  for (const [id, answer] of Object.entries(handlers)) {
    if (answer?.right === "public") continue;
    const token = answer?.right === "portal" ? accessToken : session.accessToken;
    expect([id, await statusFor(token, id)]).toEqual([id, 403]);
  }
  expect((await server.connectWindow(session.accessToken)).disconnectReason()).toBe("io server disconnect");

  const { refreshToken } = session;
  await expect(server.callAs()("auth.refresh", { refreshToken })).rejects.toThrow("sign in again");
  await server.callAs()("auth.logout", { refreshToken });
  expect(await server.callAs()("clientAuth.refresh", { refreshToken })).toHaveProperty("accessToken");
  const staff = await server.signIn("asha@rao.example");
  await expect(server.callAs()("clientAuth.refresh", staff)).rejects.toThrow("sign in again");
});

test("disabling a tab or a contact's access takes effect immediately", async () => {
  const setTabs = (value: object) =>
    call("settings.set", { key: "client_portal.access", scope: "tenant", value });
  await setTabs({ documents: false });
  await expect(listDocumentNames(silk)).rejects.toThrow(
    "forbidden: This part of the portal is switched off.",
  );
  const { access } = await vikram("clientAuth.me", {});
  expect(Object.values(access)).toEqual(Array(18).fill(false));
  await setTabs({ documents: true });
  expect(await listDocumentNames(silk)).toHaveLength(2);

  const { server: records } = server.context.store;
  const firm = records.getOrThrow("firms", user.tenantId!);
  records.write("firms", { ...firm, status: "suspended" });
  await expect(listDocumentNames(silk)).rejects.toMatchObject({ status: 401 });
  records.write("firms", firm);

  await call("clientContacts.update", { id: contact.id, hasPortalAccess: false });
  await expect(listDocumentNames(silk)).rejects.toThrow("not_found");
  expect(await listDocumentNames(tapti)).toHaveLength(1);
  await call("clientGroups.unlinkClient", { groupId, clientId: tapti.id });
  await expect(listDocumentNames(tapti)).rejects.toMatchObject({ status: 401 });
  await expect(
    server.callAs()("clientAuth.requestOtp", { email: address.email, deviceId: DEVICE_ID }),
  ).rejects.toThrow("no access to a client portal");
  // The old session doesn't work again when the contact gets access once more.
  await call("clientContacts.update", { id: contact.id, hasPortalAccess: true });
  await expect(listDocumentNames(silk)).rejects.toMatchObject({ status: 401 });
});

test("without a portal URL, mails contain no link, and clients' replies go to the sender", async () => {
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
