import { rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { DatabaseSync } from "@photostructure/sqlite";
import { createNextInvoice } from "@server/business/recurringInvoices";
import { createDeliveryUnknownError } from "@server/mail/mailErrors";
import { upgrades } from "@server/store/upgrades";
import { startTestServer } from "@server/testing";
import { getDocument } from "pdfjs-dist/legacy/build/pdf.mjs";
import { expect, test, vi } from "vitest";
import type { Input } from "@/contract/registry";

const server = await startTestServer({ accessTokenSeconds: 365 * 24 * 3600 });
const { call, client, user } = await server.openFirm("Rao & Co.", "asha@rao.example");
const rao = await call("billingOrgs.create", { legalName: "Rao & Co." });
const advisory = await call("billingOrgs.create", {
  legalName: "Rao Advisory",
  invoicePrefix: "R/A-ADV",
});
const { id: clientId } = await client("Silk House", { state: "Maharashtra" });
const { id: serviceId } = await call("services.create", {
  name: "GST Return",
  category: "GST",
  frequency: "-",
});

const line = {
  serviceId,
  description: "GST Return",
  hsnSac: "998231",
  quantity: 2,
  price: 1250,
  taxRatePercent: 18,
};
const createInvoice = (fields: Partial<Input<"invoices.create">> = {}) =>
  call("invoices.create", {
    documentType: "invoice",
    billingOrgId: rao.id,
    clientId,
    issueDate: "2027-01-05",
    dueDate: "2027-01-20",
    lineItems: [line],
    ...fields,
  });
const recordPayment = (invoiceId: string, amount: number, fields: Partial<Input<"payments.record">> = {}) =>
  call("payments.record", {
    billingOrgId: rao.id,
    clientId,
    amount,
    method: "UPI",
    paymentDate: "2027-01-05",
    allocations: [{ invoiceId, amountApplied: amount }],
    ...fields,
  });
const sendInvoice = (id: string) => call("invoices.sendEmail", { id, to: ["office@silk.example"] });
const getStatusAndAmounts = async (id: string) => {
  const { status, amountPaid, balance } = await call("invoices.get", { id });
  return [status, amountPaid, balance];
};

test("each billing organisation has its own numbers for each type of document and financial year", async () => {
  const first = await createInvoice();
  expect(first).toMatchObject({
    documentNumber: "INV-26-27-0001",
    status: "draft",
    subTotal: 2500,
    taxTotal: 450,
    totalPayable: 2950,
  });
  await call("invoices.delete", { id: first.id });
  const createAndGetNumber = async (fields: Partial<Input<"invoices.create">>) =>
    (await createInvoice(fields)).documentNumber;
  expect(await createAndGetNumber({})).toBe("INV-26-27-0002");
  expect(await createAndGetNumber({ documentType: "proforma" })).toBe("PI-26-27-0001");
  expect(await createAndGetNumber({ issueDate: "2027-04-01", dueDate: "2027-04-01" })).toBe("INV-27-28-0001");
  const moved = await createInvoice({ billingOrgId: advisory.id });
  expect(moved.documentNumber).toBe("RAADV-26-27-0001");
  const movedBack = await call("invoices.update", { id: moved.id, billingOrgId: rao.id });
  expect(movedBack.documentNumber).toBe("INV-26-27-0003");
  expect(await createAndGetNumber({ billingOrgId: advisory.id })).toBe("RAADV-26-27-0002");
  const endlessLine = { description: "Typo", quantity: 1e200, price: 1e200 };
  await expect(createInvoice({ lineItems: [endlessLine] })).rejects.toThrow("amount is too large");
});

test("refuses invalid dates, and a due date before the issue date", async () => {
  await expect(createInvoice({ dueDate: "2027-02-30" })).rejects.toThrow("2027-02-30 isn't a valid date");
  await expect(createInvoice({ dueDate: "2026-01-20" })).rejects.toThrow("The due date can't be before");
  const { id } = await createInvoice();
  for (const change of [{ issueDate: "2027-01-21" }, { dueDate: "2027-01-04" }]) {
    await expect(call("invoices.update", { id, ...change })).rejects.toThrow("The due date can't be before");
  }
  await call("invoices.update", { id, issueDate: "2027-01-21", dueDate: "2027-01-21" });
});

test("the list contains the same details as each single document, even after changes of the client or payments", async () => {
  const silk = await client("Silk Mill");
  const due = await createInvoice({ clientId: silk.id, dueDate: "2027-01-05" });
  const proforma = await createInvoice({ clientId: silk.id, documentType: "proforma" });
  const changes = [
    () => sendInvoice(due.id),
    () => server.advanceClock(24 * 3600),
    () => recordPayment(due.id, 100, { clientId: silk.id }),
    () => call("clients.update", { id: silk.id, businessName: "Silk & Sons" }),
    () => call("invoices.convertToInvoice", { id: proforma.id }),
  ];
  const listInvoices = async () => (await call("invoices.list", { clientId: silk.id })).items;
  let previous = await listInvoices();
  for (const change of changes) {
    await change();
    const after = await listInvoices();
    expect(after).not.toEqual(previous);
    const read = after.map(async ({ id }) => {
      const { parties: _, isOut: _isOut, ...invoice } = await call("invoices.get", { id });
      return invoice;
    });
    expect(after).toEqual(await Promise.all(read));
    previous = after;
  }
  server.advanceClock(-24 * 3600);
});

test("a draft gets its old number back when it returns to a year or organisation, and a sent document can't be moved", async () => {
  const { id } = await createInvoice({ issueDate: "2028-04-01", dueDate: "2031-03-31" });
  const numberAfter = async (change: Partial<Input<"invoices.update">>) =>
    (await call("invoices.update", { id, ...change })).documentNumber;
  expect(await numberAfter({ issueDate: "2029-03-31" })).toBe("INV-28-29-0001");
  const number = await numberAfter({ issueDate: "2027-04-30" });
  expect(number).toMatch(/^INV-27-28-/);
  expect(await numberAfter({ billingOrgId: advisory.id })).toBe("RAADV-27-28-0001");
  expect(await numberAfter({ issueDate: "2028-04-01", billingOrgId: rao.id })).toBe("INV-28-29-0001");
  expect(await numberAfter({ issueDate: "2027-04-30" })).toBe(number);
  await sendInvoice(id);
  const { id: otherClientId } = await client("Other House");
  for (const change of [
    { issueDate: "2027-03-31" },
    { billingOrgId: advisory.id },
    { clientId: otherClientId },
  ]) {
    await expect(call("invoices.update", { id, ...change })).rejects.toThrow("isn't a draft any more");
  }
  expect(await numberAfter({ issueDate: "2027-05-01" })).toBe(number);
});

test("no number is used twice for the same business, even if it was added twice or deleted and added again", async () => {
  const createBillingOrg = (gstin: string) =>
    call("billingOrgs.create", { legalName: "Mehta & Sons", gstin });
  const getNextNumber = async ({ id: billingOrgId }: { id: string }) =>
    (await createInvoice({ billingOrgId })).documentNumber;
  const first = await createBillingOrg("27AAPFU0939F1ZV");
  expect(await getNextNumber(first)).toBe("INV-26-27-0001");
  expect(await getNextNumber(await createBillingOrg("29AAPFU0939F1ZR"))).toBe("INV-26-27-0001");
  const second = await createBillingOrg("27aapfu0939f1zv ");
  expect(await getNextNumber(second)).toBe("INV-26-27-0002");
  await call("billingOrgs.delete", { id: second.id });
  expect(await getNextNumber(first)).toBe("INV-26-27-0003");
  await call("billingOrgs.delete", { id: first.id });
  expect(await getNextNumber(await createBillingOrg("27AAPFU0939F1ZV"))).toBe("INV-26-27-0004");
  const again = await call("billingOrgs.create", { legalName: "Mehta & Sons" });
  expect(await getNextNumber(again)).toBe("INV-26-27-0005");
});

test("numbers have no duplicates and no gaps, whatever changes in the billing organisations", async () => {
  const choices = {
    gstin: ["27AAPFU0939F1ZV", "29AAPFU0939F1ZR", ""],
    legalName: ["Oak & Co.", "Elm & Co."],
    invoicePrefix: ["OAK", "ELM"],
  };
  const orgs = await Promise.all(
    choices.legalName.map((legalName, orgIndex) =>
      call("billingOrgs.create", { legalName, gstin: choices.gstin[orgIndex], invoicePrefix: "OAK" }),
    ),
  );
  let seed = 7;
  const pickRandom = <T>(from: readonly T[]): T => {
    seed = (seed * 48271) % 2147483647;
    return from[seed % from.length];
  };
  /** Repeats the upgrade that reads the used numbers from the stored documents. */
  const removeDocumentSeries = async () => {
    await expect(fetch(server.address)).rejects.toThrow();
    const database = new DatabaseSync(join(server.context.settings.dataFolder, "kavlo.db"));
    const firstStep = upgrades.findIndex((each) => String(each).includes("INSERT INTO documentSeries"));
    database.exec(`PRAGMA user_version = ${firstStep}`);
    database.close();
  };
  const usedNumbers = new Set<string>();
  for (let step = 0; step < 200; step++) {
    if (step === 100) await server.restart(removeDocumentSeries);
    const orgIndex = pickRandom([0, 1]);
    const field = pickRandom([
      "gstin",
      "legalName",
      "invoicePrefix",
      undefined,
      undefined,
      undefined,
    ] as const);
    if (field) {
      orgs[orgIndex] = await call("billingOrgs.update", {
        id: orgs[orgIndex].id,
        [field]: pickRandom(choices[field]),
      });
      continue;
    }
    const { id, gstin, legalName } = orgs[orgIndex];
    const draft = await createInvoice({ billingOrgId: id, issueDate: "2032-04-01", dueDate: "2032-04-01" });
    const { documentNumber } = await call("invoices.update", { id: draft.id, status: "sent" });
    const [, prefix, number] = documentNumber.match(/(.*-)(\d+)$/) ?? [];
    for (const owner of [id, gstin || legalName]) {
      expect(usedNumbers).not.toContain(`${owner} ${documentNumber}`);
      usedNumbers.add(`${owner} ${documentNumber}`);
    }
    if (Number(number) > 1)
      expect(usedNumbers).toContain(prefix + String(Number(number) - 1).padStart(4, "0"));
    usedNumbers.add(documentNumber);
  }
});

test("an update replaces the lines, unchanged lines keep their ids, and an empty note clears the stored one", async () => {
  const notice = { description: "Reply", price: 100 };
  const { id, lineItems } = await createInvoice({ note: "Thank you", lineItems: [line, notice] });
  await call("services.delete", { id: serviceId });
  const changed = await call("invoices.update", {
    id,
    note: "",
    lineItems: [{ ...notice, price: 200 }, { ...line, quantity: 3 }, { description: "New" }],
  });
  expect(changed).toMatchObject({ totalPayable: 4625 });
  expect(changed.note).toBeUndefined();
  expect(changed.lineItems.slice(0, 2).map((each) => each.id)).toEqual([lineItems[1].id, lineItems[0].id]);
  // Forms trim texts, also in `madeOf`. That is no conflict with the stored text, which has a space at its end.
  const spaced = await createInvoice({ lineItems: [{ description: "Reply " }] });
  const madeOf = (description: string) =>
    call("invoices.update", { id: spaced.id, lineItems: [notice], madeOf: { lineItems: [{ description }] } });
  await expect(madeOf("Answer")).rejects.toThrow("A colleague has changed this since you opened it");
  expect(await madeOf("Reply")).toMatchObject({ totalPayable: 100 });
  const accountOf = (billingOrgId: string) =>
    call("bankAccounts.create", {
      billingOrgId,
      bankName: "B",
      accountName: "A",
      accountNumber: "1",
      ifsc: "I",
    });
  const [own, other] = [await accountOf(rao.id), await accountOf(advisory.id)];
  await expect(call("invoices.update", { id, bankAccountId: other.id })).rejects.toThrow(
    "another billing org",
  );
  await call("invoices.update", { id, bankAccountId: own.id });
  await call("bankAccounts.delete", { id: own.id });
  expect(await call("invoices.update", { id, bankAccountId: own.id })).not.toHaveProperty("bankAccountId");
  // The primary bank account replaces a deleted one.
  const next = await accountOf(rao.id);
  expect(await call("invoices.get", { id })).toMatchObject({ bankAccountId: next.id });
});

test("a document with a payment can't get another client, another organisation or a total below the payment", async () => {
  const { id } = await createInvoice({ lineItems: [{ description: "Audit", price: 2950 }] });
  const receipt = await recordPayment(id, 1000);
  expect(await getStatusAndAmounts(id)).toEqual(["partially_paid", 1000, 1950]);
  const { id: otherClientId } = await client("Old House");
  for (const change of [
    { clientId: otherClientId },
    { billingOrgId: advisory.id },
    { lineItems: [{ description: "A" }] },
  ]) {
    await expect(call("invoices.update", { id, ...change })).rejects.toThrow("received");
  }
  await expect(call("invoices.delete", { id })).rejects.toThrow(receipt.documentNumber);
  await call("payments.delete", { id: receipt.id });
  expect(await getStatusAndAmounts(id)).toEqual(["draft", 0, 2950]);
});

test("a proforma can be converted only once, and its payments count for the invoice", async () => {
  const fields = { lineItems: [{ description: "Audit", price: 2000 }], note: "As agreed" };
  const { id } = await createInvoice({
    ...fields,
    documentType: "proforma",
    issueDate: "2026-12-01",
    dueDate: "2026-12-11",
  });
  const receipt = await recordPayment(id, 500);
  const invoice = await call("invoices.convertToInvoice", { id });
  expect(invoice).toMatchObject({
    documentType: "invoice",
    convertedFromProformaId: id,
    issueDate: "2027-01-05",
    dueDate: "2027-01-15",
    note: "As agreed",
    amountPaid: 500,
  });
  expect(await getStatusAndAmounts(id)).toEqual(["converted", 500, 1500]);
  const listPayments = async (invoiceId: string) => (await call("payments.list", { invoiceId })).items;
  expect(await listPayments(invoice.id)).toMatchObject([
    { id: receipt.id, allocations: [{ invoiceId: invoice.id }] },
  ]);
  expect(await listPayments(id)).toMatchObject([{ id: receipt.id, allocations: [{ invoiceId: id }] }]);
  await expect(call("invoices.convertToInvoice", { id })).rejects.toThrow("converted to INV");
  await expect(call("invoices.update", { id, note: "" })).rejects.toThrow("was converted");
  await expect(recordPayment(id, 1)).rejects.toThrow("was converted");
  // The invoice can be deleted, because the payment belongs to the proforma.
  await call("invoices.delete", { id: invoice.id });
  expect(await getStatusAndAmounts(id)).toEqual(["partially_paid", 500, 1500]);
});

test("tasks are marked as billed and paid with their invoice, and lose these marks with it", async () => {
  const { id: taskId } = await call("tasks.create", { clientId, name: "Audit", startDate: "2027-01-05" });
  const { id, lineItems, documentNumber } = await createInvoice({
    lineItems: [{ description: "Audit", price: 500, taskId }],
  });
  const getBillingFields = async () => {
    const { billingStatus, billingNo, paymentStatus, paymentNo, invoiceLineItemId } = await call(
      "tasks.get",
      {
        id: taskId,
      },
    );
    return [billingStatus, billingNo, paymentStatus, paymentNo, invoiceLineItemId];
  };
  const unbilled = ["Not Billed", undefined, "Not Paid", undefined, undefined];
  expect(await getBillingFields()).toEqual(unbilled);
  await sendInvoice(id);
  expect(await getBillingFields()).toEqual([
    "Billed",
    documentNumber,
    "Not Paid",
    undefined,
    lineItems[0].id,
  ]);
  const receipt = await recordPayment(id, 500);
  expect(await getBillingFields()).toEqual([
    "Billed",
    documentNumber,
    "Paid",
    receipt.documentNumber,
    lineItems[0].id,
  ]);
  // A task with two invoices is paid only when both are.
  const first = await createInvoice({ lineItems: [{ description: "Advance", price: 100, taskId }] });
  expect((await getBillingFields())[2]).toBe("Paid");
  await sendInvoice(first.id);
  expect((await getBillingFields())[2]).toBe("Not Paid");
  await call("invoices.delete", { id: first.id });
  await call("payments.delete", { id: receipt.id });
  expect(await getBillingFields()).toEqual([
    "Billed",
    documentNumber,
    "Not Paid",
    undefined,
    lineItems[0].id,
  ]);
  await call("invoices.delete", { id });
  expect(await getBillingFields()).toEqual(unbilled);
});

test("a line can bill tasks of the client and of other clients in the same group", async () => {
  const [mill, shop, foreign] = await Promise.all(["Mill", "Shop", "Foreign"].map((name) => client(name)));
  const group = await call("clientGroups.create", { name: "Mill & Shop" });
  await call("clientGroups.linkClients", { groupId: group.id, clientIds: [mill.id, shop.id] });
  const task = { clientId: mill.id, name: "Audit", startDate: "2027-01-05" };
  const { id: taskId } = await call("tasks.create", task);
  const billed = { description: "Audit", hsnSac: "9982", quantity: 1, price: 500, taskId };
  const { id } = await createInvoice({ clientId: shop.id, lineItems: [billed] });
  const getLinesAfterMove = async (clientId: string) =>
    (await call("invoices.update", { id, clientId })).lineItems.map(({ price, ...each }) => [
      price,
      each.taskId,
    ]);
  expect(await getLinesAfterMove(mill.id)).toEqual([[500, taskId]]);
  expect(await getLinesAfterMove(foreign.id)).toEqual([[500, undefined]]);
  const foreignInvoice = await createInvoice({ clientId: foreign.id, lineItems: [billed] });
  await sendInvoice(foreignInvoice.id);
  const getBillingStatus = async () => (await call("tasks.get", { id: taskId })).billingStatus;
  expect(await getBillingStatus()).toBe("Not Billed");
  // The task stays billed if the group is deleted and the price is corrected later.
  const { id: shared } = await createInvoice({ clientId: shop.id, lineItems: [billed] });
  await sendInvoice(shared);
  await call("clientGroups.delete", { id: group.id });
  await call("invoices.update", { id: shared, lineItems: [{ ...billed, price: 400 }] });
  expect(await getBillingStatus()).toBe("Billed");
});

/** The first page of a document's PDF. */
async function readPdfText(id: string): Promise<string> {
  const { base64Data } = await call("invoices.downloadPdf", { id });
  const pdf = await getDocument({ data: new Uint8Array(Buffer.from(base64Data, "base64")) }).promise;
  const { items } = await (await pdf.getPage(1)).getTextContent();
  return items.map((item) => ("str" in item ? item.str : "")).join("");
}

test("an issued document keeps the names and addresses from its issue until it is saved again", async () => {
  const silk = await client("Old Name", { gstin: "27AAPFU0939F1ZV", city: "Pune" });
  const org = await call("billingOrgs.create", { legalName: "Rao Trust", city: "Nashik" });
  const account = { billingOrgId: org.id, accountName: "Rao", accountNumber: "1", ifsc: "A1" };
  const { id: bankAccountId } = await call("bankAccounts.create", { ...account, bankName: "Old Bank" });
  const lineItems = [{ description: "Audit", price: 100 }];
  const fields = { clientId: silk.id, billingOrgId: org.id, bankAccountId, lineItems };
  const [draft, mailed, paid] = [
    await createInvoice(fields),
    await createInvoice(fields),
    await createInvoice(fields),
  ];
  await sendInvoice(mailed.id);
  const receipt = await recordPayment(paid.id, 100, { clientId: silk.id, billingOrgId: org.id });
  await call("clients.update", { id: silk.id, businessName: "New Name", city: "Surat" });
  await call("billingOrgs.update", { id: org.id, city: "Thane" });
  await call("bankAccounts.update", { id: bankAccountId, bankName: "New Bank" });

  const getPartyTexts = async ({ id }: { id: string }) => {
    const { seller, client: to, account: into } = (await call("invoices.get", { id })).parties;
    const all = [seller.city, to.businessName, to.city, into?.bankName];
    const pdfText = await readPdfText(id);
    expect(all.filter((each) => !pdfText.includes(each!))).toEqual([]);
    return all.join(", ");
  };
  const [previous, today] = ["Nashik, Old Name, Pune, Old Bank", "Thane, New Name, Surat, New Bank"];
  expect([await getPartyTexts(draft), await getPartyTexts(mailed), await getPartyTexts(paid)]).toEqual([
    today,
    previous,
    previous,
  ]);
  await call("invoices.update", { id: mailed.id });
  await call("payments.delete", { id: receipt.id });
  expect([await getPartyTexts(mailed), await getPartyTexts(paid)]).toEqual([today, today]);
});

test("an upgrade stores the current names and addresses of documents that were issued earlier", async () => {
  const { store, clock } = server.context;
  const firm = store.firm(user.tenantId!, { id: null, now: clock.now });
  const silk = await client("Silk & Sons", { gstin: "27AAPFU0939F1ZV", city: "Pune" });
  const org = await call("billingOrgs.create", { legalName: "Rao Trust", pan: "AAPFU0939F" });
  const account = (bankName: string) =>
    call("bankAccounts.create", {
      ...{ billingOrgId: org.id, bankName, accountName: "Rao", accountNumber: "1", ifsc: "A1" },
    });
  await account("Main");
  const [second, closed] = [await account("Second"), await account("Closed")];
  const fields = { clientId: silk.id, billingOrgId: org.id, lineItems: [{ description: "Audit", price: 9 }] };
  const mailed = await createInvoice({ ...fields, bankAccountId: second.id });
  const paid = await createInvoice({ ...fields, bankAccountId: closed.id });
  const [advised, converted] = [
    await createInvoice({ ...fields, documentType: "proforma" }),
    await createInvoice({ ...fields, documentType: "proforma" }),
  ];
  await call("bankAccounts.delete", { id: closed.id });
  await sendInvoice(mailed.id);
  for (const { id } of [paid, advised])
    await recordPayment(id, 1, { clientId: silk.id, billingOrgId: org.id });
  const made = await call("invoices.convertToInvoice", { id: advised.id });
  const draft = await call("invoices.convertToInvoice", { id: converted.id });

  const documents = [mailed, paid, advised, converted, made, draft];
  const getPartyTexts = () => documents.map(({ id }) => firm.get("invoiceParties", id));
  const previous = getPartyTexts();
  expect(previous.map((each) => each?.account?.bankName)).toEqual([
    "Second",
    "Main",
    ...Array(4).fill(undefined),
  ]);
  expect(previous.map((each) => each?.client.city)).toEqual([...Array(5).fill("Pune"), undefined]);
  store.prepare("DELETE FROM invoiceParties").run();
  const database = { exec: (sql: string) => store.prepare(sql).run() };
  const step = upgrades.find((each) => String(each).includes("invoiceParties"))!;
  step(database as unknown as Parameters<typeof step>[0]);
  expect(getPartyTexts()).toEqual(previous);
});

test("an issued invoice is paid from the client's oldest advances, and gives them back if it is deleted", async () => {
  const silk = await client("Early Payer");
  const lines = (price: number) => ({ lineItems: [{ description: "Audit", price, taxRatePercent: 18 }] });
  const createDraft = (price: number) => createInvoice({ clientId: silk.id, ...lines(price) });
  const recordAdvance = (amount: number, paymentDate: string) =>
    recordPayment("", amount, { clientId: silk.id, paymentDate, allocations: [] });
  const late = await recordAdvance(1000, "2027-01-04");
  const early = await recordAdvance(5000, "2027-01-02");
  const listUnallocatedAmounts = async () =>
    Promise.all([early, late].map(async ({ id }) => (await call("payments.get", { id })).unallocatedAmount));

  const first = await createDraft(2000);
  expect(await getStatusAndAmounts(first.id)).toEqual(["draft", 0, 2360]);
  // The PDF of a draft already subtracts the advances.
  expect(await readPdfText(first.id)).toContain("Balance ₹0.00");
  await sendInvoice(first.id);
  expect(await getStatusAndAmounts(first.id)).toEqual(["paid", 2360, 0]);
  expect(await listUnallocatedAmounts()).toEqual([2640, 1000]);
  const { items } = await call("auditLog.list", { entityType: "invoice", entityId: first.id, limit: 100 });
  expect(items.map(({ summary }) => summary)).toContain(
    `applied ₹2,360 of the advance ${early.documentNumber} to ${first.documentNumber}`,
  );

  const second = await createDraft(3000);
  await call("invoices.update", { id: second.id, status: "sent" });
  expect([await getStatusAndAmounts(second.id), await listUnallocatedAmounts()]).toEqual([
    ["paid", 3540, 0],
    [0, 100],
  ]);
  await call("invoices.update", { id: second.id, ...lines(2000) });
  expect([await getStatusAndAmounts(second.id), await listUnallocatedAmounts()]).toEqual([
    ["paid", 2360, 0],
    [280, 1000],
  ]);
  // An increased total also uses the other advances.
  await call("invoices.update", { id: first.id, ...lines(4000) });
  expect([await getStatusAndAmounts(first.id), await listUnallocatedAmounts()]).toEqual([
    ["partially_paid", 3640, 1080],
    [0, 0],
  ]);
  // Payments that a user has allocated aren't given back, so the invoice can't be reduced or deleted.
  const own = await recordPayment(first.id, 1080, { clientId: silk.id });
  await expect(call("invoices.update", { id: first.id, ...lines(500) })).rejects.toThrow(
    "₹1,080 was received",
  );
  await expect(call("invoices.delete", { id: first.id })).rejects.toThrow(own.documentNumber);
  await call("invoices.delete", { id: second.id });
  expect(await listUnallocatedAmounts()).toEqual([2360, 0]);
});

test("advances pay the invoice that is due first, and another one after they were given back", async () => {
  const { id: late } = await client("Late Payer");
  const createDraft = (price: number, dueDate: string) =>
    createInvoice({ clientId: late, dueDate, lineItems: [{ description: "Audit", price }] });
  const old = await createDraft(1000, "2027-01-06");
  await sendInvoice(old.id);
  const received = await recordPayment("", 1500, { clientId: late, allocations: [] });
  expect((await getStatusAndAmounts(old.id))[2]).toBe(1000);
  const next = await createDraft(800, "2027-01-31");
  expect(await readPdfText(next.id)).toContain("Balance ₹300.00");
  await sendInvoice(next.id);
  expect([await getStatusAndAmounts(old.id), await getStatusAndAmounts(next.id)]).toEqual([
    ["paid", 1000, 0],
    ["partially_paid", 500, 300],
  ]);
  // A new advance pays only invoices that are issued later.
  const later = await recordPayment("", 5000, { clientId: late, allocations: [] });
  await call("invoices.update", { id: old.id, lineItems: [{ description: "Audit", price: 900 }] });
  expect(await getStatusAndAmounts(next.id)).toEqual(["partially_paid", 600, 200]);
  await call("invoices.delete", { id: old.id });
  expect(await getStatusAndAmounts(next.id)).toEqual(["paid", 800, 0]);
  expect(await call("payments.get", { id: received.id })).toMatchObject({ unallocatedAmount: 700 });
  expect(await call("payments.get", { id: later.id })).toMatchObject({ unallocatedAmount: 5000 });
});

test("an invoice gives an advance back completely, even if it was paid from it in two steps", async () => {
  const { id: raised } = await client("Raised Payer");
  const createDraft = (price: number) =>
    createInvoice({ clientId: raised, lineItems: [{ description: "Audit", price }] });
  const [first, next] = [await createDraft(1000), await createDraft(100)];
  const received = await recordPayment("", 2000, { clientId: raised, allocations: [] });
  await sendInvoice(first.id);
  await call("invoices.update", { id: first.id, lineItems: [{ description: "Audit", price: 1500 }] });
  await sendInvoice(next.id);
  expect(await getStatusAndAmounts(first.id)).toEqual(["paid", 1500, 0]);
  await call("invoices.update", { id: first.id, lineItems: [{ description: "Audit", price: 400 }] });
  expect(await getStatusAndAmounts(first.id)).toEqual(["paid", 400, 0]);
  await call("invoices.delete", { id: first.id });
  expect(await call("payments.get", { id: received.id })).toMatchObject({ unallocatedAmount: 1900 });
});

test("if a draft's only payment is deleted, the draft gives back its advances", async () => {
  const { id: early } = await client("Early Bird");
  const createDraft = (dueDate: string) =>
    createInvoice({ clientId: early, dueDate, lineItems: [{ description: "Audit", price: 1000 }] });
  const [waiting, next] = [await createDraft("2027-01-06"), await createDraft("2027-01-31")];
  const mistaken = await recordPayment(waiting.id, 300, { clientId: early });
  await recordPayment("", 1500, { clientId: early, allocations: [] });
  await sendInvoice(next.id);
  expect(await getStatusAndAmounts(waiting.id)).toEqual(["paid", 1000, 0]);
  await call("payments.delete", { id: mistaken.id });
  expect(await getStatusAndAmounts(waiting.id)).toEqual(["draft", 0, 1000]);
  expect(await getStatusAndAmounts(next.id)).toEqual(["paid", 1000, 0]);
});

test("the PDF shows prices with all decimals, and a long note below the totals", async () => {
  const { id } = await createInvoice({
    note: "Please pay in time. ".repeat(95),
    lineItems: Array(12).fill({ description: "Share certificate", quantity: 1000, price: 12.3456 }),
  });
  const text = await readPdfText(id);
  expect(text).toContain("₹12.3456 ₹12,345.60");
  expect(text).toMatch(/Balance ₹1,48,147.20Note: Please pay/);
});

test("the PDF is attached to the mail, and the document is sent only if the mail is", async () => {
  const { id, documentNumber } = await createInvoice({
    note: "₹ & <b>",
    lineItems: Array(60).fill({ ...line, serviceId: undefined }),
  });
  const pdf = await call("invoices.downloadPdf", { id });
  expect(pdf.fileName).toBe(`${documentNumber}.pdf`);
  const bytes = Buffer.from(pdf.base64Data, "base64");
  expect(bytes.subarray(0, 5).toString()).toBe("%PDF-");
  expect(bytes.toString("latin1").match(/\/Type \/Page\b/g)?.length).toBeGreaterThan(1);

  vi.spyOn(console, "error").mockImplementation(() => {});
  const outbox = join(server.context.settings.dataFolder, "outbox");
  rmSync(outbox, { recursive: true });
  writeFileSync(outbox, "");
  await expect(sendInvoice(id)).rejects.toThrow("Nothing was sent");
  expect((await getStatusAndAmounts(id))[0]).toBe("draft");
  rmSync(outbox);
  await sendInvoice(id);
  expect(server.lastMessage()).toContain(`filename=${documentNumber}.pdf`);
  expect((await getStatusAndAmounts(id))[0]).toBe("sent");
  const free = await createInvoice({ lineItems: [{ description: "First return, free of charge" }] });
  await sendInvoice(free.id);
  server.advanceClock(16 * 24 * 3600);
  expect((await getStatusAndAmounts(id))[0]).toBe("overdue");
  expect(await getStatusAndAmounts(free.id)).toEqual(["paid", 0, 0]);
  await call("invoices.downloadPdf", { id, isSaved: true });
  const { items } = await call("auditLog.list", { entityType: "invoice", entityId: id, limit: 100 });
  expect(items.map(({ action }) => action.replace("invoice.", ""))).toEqual([
    "pdfDownloaded",
    "emailed",
    "created",
  ]);
});

test("an invoice is already issued while its mail is being sent, and becomes a draft again if the mail fails", async () => {
  const { id: otherClientId } = await client("Other House");
  const { id: busy } = await client("Busy House");
  const lineItems = [{ description: "Audit", price: 1000 }];
  const fields = { clientId: busy, dueDate: "2027-03-31", lineItems };
  const [first, second] = [await createInvoice(fields), await createInvoice(fields)];
  await recordPayment(first.id, 700, { clientId: busy, allocations: [] });
  const sendServerMail = vi.spyOn(server.context, "sendServerMail").mockImplementationOnce(async () => {
    await expect(call("invoices.update", { id: first.id, clientId: otherClientId })).rejects.toThrow(
      "a draft any more",
    );
    await call("invoices.update", { id: second.id, status: "sent" });
    throw new Error("The line was cut");
  });
  await expect(sendInvoice(first.id)).rejects.toThrow();
  sendServerMail.mockRestore();
  expect(await getStatusAndAmounts(first.id)).toEqual(["draft", 0, 1000]);
  expect(await getStatusAndAmounts(second.id)).toEqual(["sent", 0, 1000]);
  // The client may have received this mail.
  vi.spyOn(server.context, "sendServerMail").mockRejectedValueOnce(
    createDeliveryUnknownError("office@rao.example"),
  );
  await expect(sendInvoice(first.id)).rejects.toThrow("may or may not have been sent");
  expect(await getStatusAndAmounts(first.id)).toEqual(["partially_paid", 700, 300]);
});

test.each([
  ["sends it too", (id: string) => sendInvoice(id)],
  ["marks it as sent", (id: string) => call("invoices.update", { id, status: "sent" })],
])("an invoice whose mail fails stays issued if another user %s in the meantime", async (_, otherChange) => {
  const { id } = await createInvoice({
    dueDate: "2027-03-31",
    lineItems: [{ description: "Audit", price: 1000 }],
  });
  vi.spyOn(server.context, "sendServerMail").mockImplementationOnce(async () => {
    await otherChange(id);
    throw new Error("The line was cut");
  });
  await expect(sendInvoice(id)).rejects.toThrow();
  expect(await getStatusAndAmounts(id)).toEqual(["sent", 0, 1000]);
});

test("an invoice whose mail fails while the server stops is a draft again", async () => {
  const { id } = await createInvoice({
    dueDate: "2027-03-31",
    lineItems: [{ description: "Audit", price: 1000 }],
  });
  let sent: Promise<void> | undefined;
  // Resolves when the invoice's PDF is ready, which may take seconds on a busy machine.
  await new Promise<void>((resolve) => {
    vi.spyOn(server.context, "sendServerMail").mockImplementationOnce(() => {
      resolve();
      return new Promise((_, reject) => setTimeout(reject, 300, new Error("The connection was lost")));
    });
    sent = expect(sendInvoice(id)).rejects.toThrow();
  });
  await server.restart(() => expect(fetch(server.address)).rejects.toThrow());
  await sent;
  expect(await getStatusAndAmounts(id)).toEqual(["draft", 0, 1000]);
});

test("a mail that was sent is never reported as failed, even if nothing can be stored afterwards", async () => {
  const { id } = await createInvoice({
    dueDate: "2027-03-31",
    lineItems: [{ description: "Audit", price: 1000 }],
  });
  const { id: taskId } = await call("tasks.create", { clientId, name: "Audit", startDate: "2027-01-05" });
  const letter = { to: ["office@silk.example"], subject: "Documents", body: "Please send them." };
  const setReadOnly = (value: 0 | 1) => server.context.store.prepare(`PRAGMA query_only = ${value}`).run();
  vi.spyOn(console, "error").mockImplementation(() => {});
  for (const sendMail of [
    () => sendInvoice(id),
    () => call("taskDocumentRequests.sendEmail", { taskId, ...letter }),
  ]) {
    vi.spyOn(server.context, "sendServerMail").mockImplementationOnce(async () => void setReadOnly(1));
    expect(await sendMail().finally(() => setReadOnly(0))).toEqual({ sent: true });
  }
  expect(await getStatusAndAmounts(id)).toEqual(["sent", 0, 1000]);
});

test("changes of linked tasks, linked staff and follow-ups are in the invoice's log, and nothing is linked twice", async () => {
  const { id: invoiceId } = await createInvoice({ lineItems: [{ description: "Audit" }] });
  const { id: taskId } = await call("tasks.create", { clientId, name: "Audit", startDate: "2027-01-05" });
  const link = await call("invoiceTaskLinks.add", { invoiceId, taskId });
  expect(await call("invoiceTaskLinks.add", { invoiceId, taskId })).toEqual(link);
  const { items: staff } = await call("team.list", {});
  const person = await call("invoiceUserLinks.add", { invoiceId, userId: staff[0].id });
  expect(await call("invoiceUserLinks.add", { invoiceId, userId: staff[0].id })).toEqual(person);
  const { id } = await call("invoiceFollowUps.create", { invoiceId, dueDate: "2027-02-01" });
  await call("invoiceFollowUps.setCompleted", { id, completed: true });
  await call("invoiceFollowUps.delete", { id });
  await call("invoiceTaskLinks.remove", { id: link.id });
  await call("invoiceUserLinks.remove", { id: person.id });
  const { items } = await call("auditLog.list", { entityType: "invoice", entityId: invoiceId, limit: 100 });
  expect(items.map(({ action }) => action.replace("invoice.", "")).reverse()).toEqual([
    "created",
    "taskLinked",
    "userLinked",
    "followUpCreated",
    "followUpCompleted",
    "followUpDeleted",
    "taskUnlinked",
    "userUnlinked",
  ]);
});

test("a user with rights for their own invoices can change those that they created, until they are removed from the client", async () => {
  const grants = (["view", "create", "edit", "delete"] as const).map((action) => {
    return { module: "invoices", action, scope: "own" } as const;
  });
  const clients = { module: "clients", action: "view", scope: "own" } as const;
  await call("roles.create", { name: "Biller", grants: [...grants, clients] });
  const bina = await server.hire(user, "Biller", "Bina Shah");
  const others = await createInvoice({ lineItems: [{ ...line, serviceId: undefined }] });
  const bill = () =>
    bina.call("invoices.create", {
      ...{ documentType: "invoice", billingOrgId: rao.id, clientId },
      ...{ issueDate: "2027-01-05", dueDate: "2027-01-20", lineItems: others.lineItems },
    });
  const own = await bill();
  const { id: otherClientId } = await client("Colleague's House", { assignedTo: user.id });
  const correct = (invoiceId: string) => [
    () => bina.call("invoices.update", { id: invoiceId, clientId: otherClientId }),
    () => bina.call("invoices.update", { id: invoiceId, note: "By bank, please" }),
    () => bina.call("invoiceFollowUps.create", { invoiceId, dueDate: "2027-01-21" }),
    () => bina.call("invoices.sendEmail", { id: invoiceId, to: ["office@silk.example"] }),
    () => bina.call("invoices.delete", { id: invoiceId }),
  ];
  for (const change of correct(others.id)) await expect(change()).rejects.toThrow("but not change it");
  expect(await bina.call("invoices.get", { id: others.id })).toMatchObject({ status: "draft" });
  for (const change of correct(own.id)) await change();

  // Invoices that the server creates from the user's template count as created by the user.
  const fee = { frequency: "monthly", nextRunDate: "2027-02-05" } as const;
  const lineItemsTemplate = [{ description: "Fee", price: 100 }];
  const template = { billingOrgId: rao.id, clientId, ...fee, lineItemsTemplate };
  const { id } = await bina.call("recurringInvoiceTemplates.create", template);
  const byNight = server.context.store.firm(user.tenantId!, { id: null, now: server.context.clock.now });
  const issue = () =>
    createNextInvoice(byNight, byNight.getOrThrow("recurringInvoiceTemplates", id), "2027-02-05");
  for (const change of correct(issue().id)) await change();

  const previous = [await bill(), issue()];
  const assignment = await call("clientAssignees.add", { clientId, userId: bina.user.id, role: "Assignee" });
  await call("clientAssignees.remove", { id: assignment.id });
  for (const { id: invoiceId } of [...previous, issue()]) {
    for (const change of correct(invoiceId)) await expect(change()).rejects.toThrow("but not change it");
  }
  for (const change of correct((await bill()).id)) await change();

  // The user keeps the invoices after losing only one of two roles, and after the client was deleted.
  const assign = (role: "Assignee" | "Auditor") =>
    call("clientAssignees.add", { clientId, userId: bina.user.id, role });
  const [first] = [await assign("Assignee"), await assign("Auditor")];
  const lastInvoice = await bill();
  await call("clientAssignees.remove", { id: first.id });
  await call("clients.delete", { id: clientId });
  await bina.call("invoices.delete", { id: lastInvoice.id });
});
