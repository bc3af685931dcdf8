import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const { call, client, user } = await server.openFirm("Rao & Co.", "asha@rao.example");

test("of organisations, and of the accounts of each, exactly one is primary, whatever is deleted", async () => {
  const open = (legalName: string) => call("billingOrgs.create", { legalName });
  const [rao, advisory] = [await open("Rao & Co."), await open("Rao Advisory")];
  expect([rao.isPrimary, advisory.isPrimary, rao.currency]).toEqual([true, false, "Rupees"]);
  await call("billingOrgs.setPrimary", { id: advisory.id });
  const primary = async () =>
    (await call("billingOrgs.list", {})).items.flatMap((org) => (org.isPrimary ? org.legalName : []));
  expect(await primary()).toEqual(["Rao Advisory"]);

  const account = (bankName: string, billingOrgId: string) =>
    call("bankAccounts.create", {
      billingOrgId,
      bankName,
      accountName: "Rao",
      accountNumber: "1",
      ifsc: "A1",
    });
  const first = await account("First", rao.id);
  const second = await account("Second", rao.id);
  await account("Other", advisory.id);
  const primaries = async () =>
    (await call("bankAccounts.list", {})).items
      .flatMap((each) => (each.isPrimary ? each.bankName : []))
      .sort();
  expect(await primaries()).toEqual(["First", "Other"]);
  await call("bankAccounts.setPrimary", { id: second.id });
  expect(await primaries()).toEqual(["Other", "Second"]);
  await call("bankAccounts.update", { id: second.id, billingOrgId: advisory.id });
  expect(await primaries()).toEqual(["First", "Other"]);
  await call("bankAccounts.delete", { id: first.id });
  expect(await primaries()).toEqual(["Other"]);

  await call("billingOrgs.delete", { id: advisory.id });
  expect(await primary()).toEqual(["Rao & Co."]);
});

test("whoever writes invoices adds accounts, and only who manages the firm changes them", async () => {
  const grants = [{ module: "invoices", action: "create", scope: "all" }] as const;
  await call("roles.create", { name: "Biller", grants: [...grants] });
  const biller = await server.hire(user, "Biller", "Zoya Khan");
  const [org] = (await biller.call("billingOrgs.list", {})).items;
  const account = { billingOrgId: org.id, bankName: "New", accountName: "R", accountNumber: "2", ifsc: "B" };
  const { id } = await biller.call("bankAccounts.create", account);
  await expect(biller.call("bankAccounts.delete", { id })).rejects.toThrow("managing settings");
  const employee = await server.hire(user, "Employee", "Ravi Das");
  await expect(employee.call("bankAccounts.create", account)).rejects.toThrow("managing settings");
});

test("an organisation's invoices have numbers of their own: none like proformas, receipts or what is cut short", async () => {
  const [{ id }] = (await call("billingOrgs.list", {})).items;
  for (const invoicePrefix of ["PI", "p-i/", "RCP"]) {
    await expect(call("billingOrgs.create", { legalName: "Twin", invoicePrefix })).rejects.toThrow("another");
    await expect(call("billingOrgs.update", { id, invoicePrefix })).rejects.toThrow("another");
  }
  expect(await call("billingOrgs.update", { id, invoicePrefix: "PIR" })).toMatchObject({
    invoicePrefix: "PIR",
  });
  await expect(call("billingOrgs.update", { id, invoicePrefix: "RAOCO-M" })).rejects.toThrow(
    "Shorten RAOCOM",
  );
  const firm = server.context.store.firm(user.tenantId!, { id: null, now: server.context.clock.now });
  firm.write("billingOrgs", { ...firm.getOrThrow("billingOrgs", id), invoicePrefix: "RAOCO-M" });
  const unchanged = { id, invoicePrefix: "RAOCO-M", city: "Pune" };
  expect(await call("billingOrgs.update", unchanged)).toMatchObject(unchanged);
});

const PIXEL =
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";
/** Two colours, one of them transparent: eight pixels share a byte. */
const PACKED =
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABAQMAAAAl21bKAAAABlBMVEUAAAAAAAClZ7nPAAAAAXRSTlMAQObYZgAAAApJREFUeJxjYAAAAAIAAUivpHEAAAAASUVORK5CYII=";

const LARGE = Buffer.from(PIXEL, "base64");
LARGE.writeUInt32BE(9000, 16);
LARGE.writeUInt32BE(9000, 20);

test("a logo that invoices can't show is refused, and the one before stays", async () => {
  const [{ id }] = (await call("billingOrgs.list", {})).items;
  const upload = (fileName: string, base64Data: string) =>
    call("billingOrgs.uploadLogo", { id, fileName, mimeType: "image/png", base64Data });
  expect(await upload("logo.png", PIXEL)).toMatchObject({ hasLogo: true, logoOriginalName: "logo.png" });
  const gif = Buffer.from("GIF89a\x01\0\x01\0\0\0\0").toString("base64");
  const head = PIXEL.slice(0, 44);
  for (const broken of ["bm8gcGljdHVyZQ==", head, gif, PACKED]) {
    await expect(upload("broken.png", broken)).rejects.toThrow("can't be printed");
  }
  await expect(upload("large.png", LARGE.toString("base64"))).rejects.toThrow("81 megapixels");
  expect(await call("billingOrgs.getLogo", { id })).toMatchObject({ base64Data: PIXEL });
});

test("a picture too large to be decoded comes in nowhere, and one from before is left out of invoices", async () => {
  const { id: clientId } = await client("Silk House");
  const file = { fileName: "letter.txt", mimeType: "text/plain", base64Data: LARGE.toString("base64") };
  await expect(call("clientDocuments.upload", { ...file, clientId })).rejects.toThrow("81 megapixels");

  const [{ id: billingOrgId }] = (await call("billingOrgs.list", {})).items;
  server.context.store.prepare("UPDATE files SET bytes = ?").run(LARGE);
  const { id } = await call("invoices.create", {
    documentType: "invoice",
    billingOrgId,
    clientId,
    issueDate: "2027-01-05",
    dueDate: "2027-01-20",
    lineItems: [{ description: "Audit", quantity: 1, price: 100 }],
  });
  const { base64Data } = await call("invoices.downloadPdf", { id });
  expect(Buffer.from(base64Data, "base64").includes("/Subtype /Image")).toBe(false);
});
