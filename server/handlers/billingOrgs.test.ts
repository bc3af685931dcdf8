import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const { call, client, user } = await server.openFirm("Rao & Co.", "asha@rao.example");

test("exactly one organisation and one bank account of each are primary, also after deletions", async () => {
  const createOrg = (legalName: string) => call("billingOrgs.create", { legalName });
  const [rao, advisory] = [await createOrg("Rao & Co."), await createOrg("Rao Advisory")];
  expect([rao.isPrimary, advisory.isPrimary, rao.currency]).toEqual([true, false, "Rupees"]);
  await call("billingOrgs.setPrimary", { id: advisory.id });
  const getPrimaryOrg = async () =>
    (await call("billingOrgs.list", {})).items.flatMap((org) => (org.isPrimary ? org.legalName : []));
  expect(await getPrimaryOrg()).toEqual(["Rao Advisory"]);

  const createAccount = (bankName: string, billingOrgId: string) =>
    call("bankAccounts.create", {
      billingOrgId,
      bankName,
      accountName: "Rao",
      accountNumber: "1",
      ifsc: "A1",
    });
  const first = await createAccount("First", rao.id);
  const second = await createAccount("Second", rao.id);
  await createAccount("Other", advisory.id);
  const listPrimaryAccounts = async () =>
    (await call("bankAccounts.list", {})).items
      .flatMap((account) => (account.isPrimary ? account.bankName : []))
      .sort();
  expect(await listPrimaryAccounts()).toEqual(["First", "Other"]);
  await call("bankAccounts.setPrimary", { id: second.id });
  expect(await listPrimaryAccounts()).toEqual(["Other", "Second"]);
  await call("bankAccounts.update", { id: second.id, billingOrgId: advisory.id });
  expect(await listPrimaryAccounts()).toEqual(["First", "Other"]);
  await call("bankAccounts.delete", { id: first.id });
  expect(await listPrimaryAccounts()).toEqual(["Other"]);

  await call("billingOrgs.delete", { id: advisory.id });
  expect(await getPrimaryOrg()).toEqual(["Rao & Co."]);
});

test("users who can create invoices can add bank accounts, but only settings managers can change them", async () => {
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

test("an invoice prefix is refused if it's used for proformas or receipts, or if it's too long", async () => {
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
/** An image with two colours, one of them transparent, whose format stores eight pixels in a byte. */
const PACKED_PIXEL =
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABAQMAAAAl21bKAAAABlBMVEUAAAAAAAClZ7nPAAAAAXRSTlMAQObYZgAAAApJREFUeJxjYAAAAAIAAUivpHEAAAAASUVORK5CYII=";

const LARGE_IMAGE = Buffer.from(PIXEL, "base64");
LARGE_IMAGE.writeUInt32BE(9000, 16);
LARGE_IMAGE.writeUInt32BE(9000, 20);

test("a logo that can't be printed on invoices is refused, and the previous one stays", async () => {
  const [{ id }] = (await call("billingOrgs.list", {})).items;
  const upload = (fileName: string, base64Data: string) =>
    call("billingOrgs.uploadLogo", { id, fileName, mimeType: "image/png", base64Data });
  expect(await upload("logo.png", PIXEL)).toMatchObject({ hasLogo: true, logoOriginalName: "logo.png" });
  const gif = Buffer.from("GIF89a\x01\0\x01\0\0\0\0").toString("base64");
  const truncatedImage = PIXEL.slice(0, 44);
  for (const broken of ["bm8gcGljdHVyZQ==", truncatedImage, gif, PACKED_PIXEL]) {
    await expect(upload("broken.png", broken)).rejects.toThrow("can't be printed");
  }
  await expect(upload("large.png", LARGE_IMAGE.toString("base64"))).rejects.toThrow("81 megapixels");
  expect(await call("billingOrgs.getLogo", { id })).toMatchObject({ base64Data: PIXEL });
});

test("images that are too large to decode are refused, and invoices leave out those stored before", async () => {
  const { id: clientId } = await client("Silk House");
  const file = { fileName: "letter.txt", mimeType: "text/plain", base64Data: LARGE_IMAGE.toString("base64") };
  await expect(call("clientDocuments.upload", { ...file, clientId })).rejects.toThrow("81 megapixels");

  const [{ id: billingOrgId }] = (await call("billingOrgs.list", {})).items;
  server.context.store.prepare("UPDATE files SET bytes = ?").run(LARGE_IMAGE);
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
