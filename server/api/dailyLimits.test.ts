import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer({
  codesInTenMinutes: 100,
  recipientsADay: 3,
  firmMegabytesADay: 1,
  contactMegabytesADay: 0.3,
});
const DAY_SECONDS = 24 * 3600;
// Requests fail while the server is stopped.
const restart = () => server.restart(() => expect(fetch(server.address)).rejects.toThrow());
const file = { fileName: "Sales.txt", mimeType: "text/plain", base64Data: btoa("x".repeat(200_000)) };

test("limits how much a firm and a client's contact can store in a day, even after a restart, without affecting other firms", async () => {
  const email = "asha@rao.example";
  const { call, client } = await server.openFirm("Rao & Co.", email);
  const other = await server.openFirm("Sharma & Co.", "nina@sharma.example");
  const { id: clientId } = await client("Silk House");
  const { id: taskId } = await call("tasks.create", { clientId, name: "GSTR-1", startDate: "2027-01-05" });
  const { items } = await call("taskDocumentRequests.create", { taskId, items: [{ name: "Sales" }] });
  const address = { firstName: "Vikram", lastName: "Desai", email: "vikram@desai.example" };
  await call("clientContacts.create", { ...address, clientId, hasPortalAccess: true });
  const submitDocument = async () => {
    const contact = await server.openPortal(address.email);
    return contact.call("portalTaskDocumentRequests.submit", { ...file, clientId, id: items[0].id });
  };
  const upload = async () => {
    const { accessToken } = await server.signIn(email);
    return server.callAs(accessToken)("clientDocuments.upload", { ...file, clientId });
  };

  await submitDocument();
  await restart();
  await expect(submitDocument()).rejects.toThrow("You have stored nearly 0.3 MB today");
  for (let i = 0; i < 3; i++) await upload();
  await restart();
  await expect(upload()).rejects.toThrow("Your firm has stored nearly 1 MB today");
  await other.call("clientDocuments.upload", { ...file, clientId: (await other.client("Tapti Yarns")).id });
  server.advanceClock(DAY_SECONDS);
  await submitDocument();
  await upload();
});

test("limits how many recipients a firm can write to in a day: mails of agents wait, and sign-in codes don't count", async () => {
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
  await expect(call("taskDocumentRequests.sendEmail", mail)).rejects.toThrow("only 3 people a day");
  await call("taskDocumentRequests.sendEmail", { ...mail, to: ["c@silk.example"] });
  await call("tasks.updateStatus", { id: taskId, status: "Completed" });
  const listSentMails = () =>
    server.context.store
      .firm(user.tenantId!, { id: null, now: server.context.clock.now })
      .list("agentFireLog")
      .map(({ recipientCount, errorMessage }) => [recipientCount, errorMessage]);
  await expect
    .poll(listSentMails)
    .toEqual([[0, expect.stringContaining("Kavlo will try to send this mail again.")]]);
  await server.signIn(email);
  // Until after midnight, when the limit starts again.
  server.advanceClock(DAY_SECONDS - 3600);
  await restart();
  await expect.poll(listSentMails).toEqual([[1, null]]);
});
