import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const { call, client, user } = await server.openFirm("Rao & Co.", "asha@rao.example");
const { id: clientId } = await client("Silk House");
const base64Data = Buffer.from("Fee 4000").toString("base64");
const file = { fileName: "Letter.txt", mimeType: "text/plain", base64Data };

test("documents are listed newest first, and a task's document request shows its document until it's deleted", async () => {
  const uploadDocument = (fileName: string) =>
    call("clientDocuments.upload", { ...file, clientId, fileName });
  await uploadDocument("Old.txt");
  const { id, sizeBytes } = await uploadDocument("Register.txt");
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
  const readDocument = () => bina.call("clientDocuments.get", { id });
  const accessControls = { clientAccessRestriction: "assigned" };
  await call("settings.set", { key: "access_controls", scope: "tenant", value: accessControls });
  await expect(readDocument()).rejects.toThrow("not_found");
  await call("tasks.updateAssignment", { id: taskId, assigneeIds: [bina.user.id] });
  expect(await readDocument()).toMatchObject({ originalName: "Register.txt" });
  await call("settings.set", { key: "access_controls", scope: "tenant", value: {} });

  const getDocumentRequest = async () => (await call("taskDocumentRequests.list", { taskId })).items[0];
  expect(await getDocumentRequest()).toMatchObject({
    clientDocumentId: id,
    clientDocumentName: "Register.txt",
  });
  await call("clientDocuments.delete", { id });
  expect(Object.keys(await getDocumentRequest())).not.toContain("clientDocumentId");
  await expect(call("clientDocuments.get", { id })).rejects.toThrow("not_found");
});

test("all users who can see a client can write notes about it, but only delete their own", async () => {
  const bina = await server.hire(user, "Employee", "Bina Shah");
  const createNote = (userCall: typeof call, body: string) =>
    userCall("clientNotes.create", { clientId, body });
  const first = await createNote(call, "Calls after 4 pm.");
  await createNote(bina.call, "Moved\nto Surat.");
  const { items } = await call("clientNotes.list", { clientId });
  expect(items).toMatchObject([
    { body: "Moved\nto Surat.", author: "Bina Shah", authorInitials: "BS", authorId: bina.user.id },
    { body: "Calls after 4 pm." },
  ]);
  await expect(bina.call("clientNotes.delete", { id: first.id })).rejects.toThrow("forbidden");
  await call("clientNotes.delete", { id: first.id });
});

test("an agreement shows the number of its files, and its end date and fee can be cleared", async () => {
  const terms = { engagementStart: "2027-01-01", engagementEnd: "2027-12-31", retainerFee: 4000 };
  const billing = { documentName: "Retainer", billingFrequency: "Monthly" };
  const { id, status } = await call("clientAgreements.create", { clientId, ...billing, ...terms });
  expect(status).toBe("Active");
  const letter = await call("clientAgreementAttachments.upload", { ...file, agreementId: id });
  await expect(call("clientAgreements.update", { id, engagementEnd: "2026-12-31" })).rejects.toThrow(
    "The end date can't be before the start date",
  );
  const updatedAgreement = await call("clientAgreements.update", {
    id,
    engagementEnd: null,
    retainerFee: null,
  });
  expect(updatedAgreement).toMatchObject({ engagementStart: "2027-01-01", fileCount: 1 });
  expect(updatedAgreement).not.toHaveProperty("engagementEnd");
  expect(updatedAgreement).not.toHaveProperty("retainerFee");
  await call("clientAgreementAttachments.delete", { id: letter.id });
  const { items } = await call("clientAgreements.list", { clientId });
  expect(items).toMatchObject([{ id, fileCount: 0 }]);
});
