import { areas } from "@server/areas";
import type { Firm } from "@server/store/firm";
import { tableNames } from "@server/store/tables";
import { DEVICE, startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { portalOperations } from "@/contract/portal";
import { operationRegistry } from "@/contract/registry";
import { answers } from "./answers";
import { openTabs } from "./portal";
import { startSession } from "./sessions";

/** What the contact's last question was answered from. */
let shown: Firm;
const portal = answers<
  Pick<typeof portalOperations, "portalDocuments.list" | "portalTaskDocumentRequests.submit">
>({
  "portalDocuments.list": {
    right: "portal",
    tabs: ["documents", "docs"],
    run: ({ firm }, { clientId }) => {
      shown = firm;
      firm.need("clients", clientId);
      return { items: firm.list("clientDocuments", { clientId }) };
    },
  },
  "portalTaskDocumentRequests.submit": {
    right: "portal",
    tabs: "always",
    run: ({ firm }, { clientId, id, ...file }) =>
      firm.together(() => {
        const document = firm.add("clientDocuments", { ...firm.files.keep(file), clientId });
        const answered = { received: true, clientDocumentId: document.id };
        const { sortOrder, ...request } = firm.edit("taskDocumentRequests", id, answered);
        return request;
      }),
  },
});

/** They stand in for the portal's own answers. */
Object.assign(areas, portal);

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
const session = startSession(server.desk, {
  userId: "vikram@desai.example",
  firmId: user.tenantId,
  deviceId: DEVICE,
  trusted: false,
  isPortal: true,
});
const vikram = server.as(session.accessToken);
const documentsOf = async ({ id: clientId }: typeof silk) =>
  (await vikram("portalDocuments.list", { clientId })).items.map(({ originalName }) => originalName);

test("a contact finds what lies under the clients that name him, of the tables that are for them, and nothing else", async () => {
  expect(await documentsOf(silk)).toEqual(["Silk House"]);
  expect(await documentsOf(tapti)).toEqual(["Tapti Yarns"]);
  await expect(documentsOf(other)).rejects.toThrow("not_found");

  const tablesWith = (firm: Firm, name: string) =>
    tableNames.filter((table) => JSON.stringify(firm.list(table)).includes(name));
  const all = ["clients", "clientNotes", "clientDocuments", "tasks", "taskDocumentRequests"];
  expect(tablesWith(shown.whole, "Marudhar")).toEqual(all);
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
  expect(await submit(silk, silk)).toMatchObject({ received: true });
  const { items } = await call("auditLog.listActivity", { q: "vikram desai (client)" });
  expect(items.map(({ actorName, summary }) => `${actorName} ${summary}`)).toEqual([
    "Vikram Desai (client) changed the document request Silk House of Silk House",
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
});

test("a tab that is switched off and access that is taken away refuse at once", async () => {
  const choose = (value: object) =>
    call("settings.set", { key: "client_portal.access", scope: "tenant", value });
  await choose({ documents: false });
  await expect(documentsOf(silk)).rejects.toThrow("forbidden: This part of the portal is switched off.");
  expect([...openTabs(shown)]).toEqual([]);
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
});
