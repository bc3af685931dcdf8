import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer({
  codesInTenMinutes: 100,
  recipientsADay: 3,
  firmMegabytesADay: 1,
  contactMegabytesADay: 0.3,
});
const DAY = 24 * 3600;
// Whoever asks meanwhile notices that his connection has ended.
const restart = () => server.restart(() => expect(fetch(server.address)).rejects.toThrow());
const file = { fileName: "Sales.txt", mimeType: "text/plain", base64Data: btoa("x".repeat(200_000)) };

test("a firm and each of its contacts store so much in a day, also over a restart, and others go on", async () => {
  const email = "asha@rao.example";
  const { call, client } = await server.openFirm("Rao & Co.", email);
  const other = await server.openFirm("Sharma & Co.", "nina@sharma.example");
  const { id: clientId } = await client("Silk House");
  const { id: taskId } = await call("tasks.create", { clientId, name: "GSTR-1", startDate: "2027-01-05" });
  const { items } = await call("taskDocumentRequests.create", { taskId, items: [{ name: "Sales" }] });
  const address = { firstName: "Vikram", lastName: "Desai", email: "vikram@desai.example" };
  await call("clientContacts.create", { ...address, clientId, hasPortalAccess: true });
  const handIn = async () => {
    const contact = await server.openPortal(address.email);
    return contact.call("portalTaskDocumentRequests.submit", { ...file, clientId, id: items[0].id });
  };
  const upload = async () => {
    const { accessToken } = await server.signIn(email);
    return server.as(accessToken)("clientDocuments.upload", { ...file, clientId });
  };

  await handIn();
  await restart();
  await expect(handIn()).rejects.toThrow("You have stored nearly 0.3 MB today");
  for (let i = 0; i < 3; i++) await upload();
  await restart();
  await expect(upload()).rejects.toThrow("Your firm has stored nearly 1 MB today");
  await other.call("clientDocuments.upload", { ...file, clientId: (await other.client("Tapti Yarns")).id });
  server.wait(DAY);
  await handIn();
  await upload();
});

test("a firm writes to so many people in a day from the server's address; what agents have to say waits, and codes don't count", async () => {
  const email = "bina@shah.example";
  const { call, client, user } = await server.openFirm("Shah & Co.", email);
  const { id: clientId } = await client("Silk House", { email: "office@silk.example" });
  const task = { clientId, startDate: "2027-01-06" };
  const { id: taskId } = await call("tasks.create", { ...task, name: "Audit" });
  const mail = { taskId, subject: "Documents", body: "Sales", to: ["a@silk.example", "b@silk.example"] };
  await call("taskDocumentRequests.create", { taskId, items: [{ name: "Sales" }] });
  const { id } = await call("agentRules.create", {
    module: "task",
    triggerEvent: "task.completed",
    recipientRoles: ["client"],
    channel: "email",
    timing: "immediate",
    subject: "Done: {{task_name}}",
    body: "It is done.",
  });
  await call("agentRules.setStatus", { id, status: "published" });

  await call("taskDocumentRequests.sendEmail", mail);
  await expect(call("taskDocumentRequests.sendEmail", mail)).rejects.toThrow("more than 3 people today");
  await call("taskDocumentRequests.sendEmail", { ...mail, to: ["c@silk.example"] });
  await call("tasks.updateStatus", { id: taskId, status: "Completed" });
  const history = () =>
    server.desk.store
      .firm(user.tenantId!, { id: null, now: server.desk.clock.now })
      .list("agentFireLog")
      .map(({ recipientCount, errorMessage }) => [recipientCount, errorMessage]);
  await expect.poll(history).toEqual([[0, expect.stringContaining("This mail still waits.")]]);
  await server.signIn(email);
  // Until after midnight.
  server.wait(DAY - 3600);
  await restart();
  await expect.poll(history).toEqual([[1, null]]);
});
