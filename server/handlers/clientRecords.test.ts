import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const { call, client, user } = await server.openFirm("Rao & Co.", "asha@rao.example");
const { id: clientId } = await client("Silk House");
const base64Data = Buffer.from("Fee 4000").toString("base64");
const file = { fileName: "Letter.txt", mimeType: "text/plain", base64Data };

test("documents stand newest first, and one that answered a task's request is named there while it exists", async () => {
  const share = (fileName: string) => call("clientDocuments.upload", { ...file, clientId, fileName });
  await share("Old.txt");
  const { id, sizeBytes } = await share("Register.txt");
  expect(sizeBytes).toBe(8);
  const { items } = await call("clientDocuments.list", { clientId });
  expect(items.map(({ originalName }) => originalName)).toEqual(["Register.txt", "Old.txt"]);
  expect(await call("clientDocuments.get", { id })).toEqual({
    originalName: "Register.txt",
    mimeType: "text/plain",
    base64Data,
  });

  const { id: taskId } = await call("tasks.create", { clientId, name: "GSTR-9", startDate: "2027-01-05" });
  await call("taskDocumentRequests.create", { taskId, items: [{ name: "Sales register" }] });
  const { context } = server;
  const records = context.store.firm(user.tenantId!, { id: null, now: context.clock.now });
  const [request] = records.list("taskDocumentRequests");
  records.write("taskDocumentRequests", { ...request, received: true, clientDocumentId: id });

  const bina = await server.hire(user, "Employee", "Bina Shah");
  const read = () => bina.call("clientDocuments.get", { id });
  const restricted = { clientAccessRestriction: "assigned" };
  await call("settings.set", { key: "access_controls", scope: "tenant", value: restricted });
  await expect(read()).rejects.toThrow("not_found");
  await call("tasks.updateAssignment", { id: taskId, assigneeIds: [bina.user.id] });
  expect(await read()).toMatchObject({ originalName: "Register.txt" });
  await call("settings.set", { key: "access_controls", scope: "tenant", value: {} });

  const answer = async () => (await call("taskDocumentRequests.list", { taskId })).items[0];
  expect(await answer()).toMatchObject({ clientDocumentId: id, clientDocumentName: "Register.txt" });
  await call("clientDocuments.delete", { id });
  expect(Object.keys(await answer())).not.toContain("clientDocumentId");
  await expect(call("clientDocuments.get", { id })).rejects.toThrow("not_found");
});

test("whoever sees a client writes notes about him, newest first, and deletes his own alone", async () => {
  const bina = await server.hire(user, "Employee", "Bina Shah");
  const write = (as: typeof call, body: string) => as("clientNotes.create", { clientId, body });
  const first = await write(call, "Calls after 4 pm.");
  await write(bina.call, "Moved\nto Surat.");
  const { items } = await call("clientNotes.list", { clientId });
  expect(items).toMatchObject([
    { body: "Moved\nto Surat.", author: "Bina Shah", authorInitials: "BS", authorId: bina.user.id },
    { body: "Calls after 4 pm." },
  ]);
  await expect(bina.call("clientNotes.delete", { id: first.id })).rejects.toThrow("forbidden");
  await call("clientNotes.delete", { id: first.id });
});

test("an agreement counts its files, and its end and fee can be taken back", async () => {
  const terms = { engagementStart: "2027-01-01", engagementEnd: "2027-12-31", retainerFee: 4000 };
  const billing = { documentName: "Retainer", billingFrequency: "Monthly" };
  const { id, status } = await call("clientAgreements.create", { clientId, ...billing, ...terms });
  expect(status).toBe("Active");
  const letter = await call("clientAgreementAttachments.upload", { ...file, agreementId: id });
  await expect(call("clientAgreements.update", { id, engagementEnd: "2026-12-31" })).rejects.toThrow(
    "ends before",
  );
  const open = await call("clientAgreements.update", { id, engagementEnd: null, retainerFee: null });
  expect(open).toMatchObject({ engagementStart: "2027-01-01", fileCount: 1 });
  expect(open).not.toHaveProperty("engagementEnd");
  expect(open).not.toHaveProperty("retainerFee");
  await call("clientAgreementAttachments.delete", { id: letter.id });
  const { items } = await call("clientAgreements.list", { clientId });
  expect(items).toMatchObject([{ id, fileCount: 0 }]);
});
