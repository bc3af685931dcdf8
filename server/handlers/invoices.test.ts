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
const create = (fields: Partial<Input<"invoices.create">> = {}) =>
  call("invoices.create", {
    documentType: "invoice",
    billingOrgId: rao.id,
    clientId,
    issueDate: "2027-01-05",
    dueDate: "2027-01-20",
    lineItems: [line],
    ...fields,
  });
const pay = (invoiceId: string, amount: number, fields: Partial<Input<"payments.record">> = {}) =>
  call("payments.record", {
    billingOrgId: rao.id,
    clientId,
    amount,
    method: "UPI",
    paymentDate: "2027-01-05",
    allocations: [{ invoiceId, amountApplied: amount }],
    ...fields,
  });
const send = (id: string) => call("invoices.sendEmail", { id, to: ["office@silk.example"] });
const stateOf = async (id: string) => {
  const { status, amountPaid, balance } = await call("invoices.get", { id });
  return [status, amountPaid, balance];
};

test("each organisation numbers its documents by kind and financial year, and gives no number twice", async () => {
  const first = await create();
  expect(first).toMatchObject({
    documentNumber: "INV-26-27-0001",
    status: "draft",
    subTotal: 2500,
    taxTotal: 450,
    totalPayable: 2950,
  });
  await call("invoices.delete", { id: first.id });
  const numberOf = async (fields: Partial<Input<"invoices.create">>) => (await create(fields)).documentNumber;
  expect(await numberOf({})).toBe("INV-26-27-0002");
  expect(await numberOf({ documentType: "proforma" })).toBe("PI-26-27-0001");
  expect(await numberOf({ issueDate: "2027-04-01", dueDate: "2027-04-01" })).toBe("INV-27-28-0001");
  const moved = await create({ billingOrgId: advisory.id });
  expect(moved.documentNumber).toBe("RAADV-26-27-0001");
  const back = await call("invoices.update", { id: moved.id, billingOrgId: rao.id });
  expect(back.documentNumber).toBe("INV-26-27-0003");
  expect(await numberOf({ billingOrgId: advisory.id })).toBe("RAADV-26-27-0002");
  const endless = { description: "Typo", quantity: 1e200, price: 1e200 };
  await expect(create({ lineItems: [endless] })).rejects.toThrow("amount is too large");
});

test("a document's days are days, and it isn't due before its own, whichever is changed", async () => {
  await expect(create({ dueDate: "2027-02-30" })).rejects.toThrow("2027-02-30 is no day");
  await expect(create({ dueDate: "2026-01-20" })).rejects.toThrow("due before");
  const { id } = await create();
  for (const change of [{ issueDate: "2027-01-21" }, { dueDate: "2027-01-04" }]) {
    await expect(call("invoices.update", { id, ...change })).rejects.toThrow("due before");
  }
  await call("invoices.update", { id, issueDate: "2027-01-21", dueDate: "2027-01-21" });
});

test("the list says what each document says, whatever has changed of it or around it", async () => {
  const silk = await client("Silk Mill");
  const due = await create({ clientId: silk.id, dueDate: "2027-01-05" });
  const proforma = await create({ clientId: silk.id, documentType: "proforma" });
  const changes = [
    () => send(due.id),
    () => server.advanceClock(24 * 3600),
    () => pay(due.id, 100, { clientId: silk.id }),
    () => call("clients.update", { id: silk.id, businessName: "Silk & Sons" }),
    () => call("invoices.convertToInvoice", { id: proforma.id }),
  ];
  const listed = async () => (await call("invoices.list", { clientId: silk.id })).items;
  let before = await listed();
  for (const change of changes) {
    await change();
    const after = await listed();
    expect(after).not.toEqual(before);
    const read = after.map(async ({ id }) => {
      const { parties: _, isOut: _isOut, ...invoice } = await call("invoices.get", { id });
      return invoice;
    });
    expect(after).toEqual(await Promise.all(read));
    before = after;
  }
  server.advanceClock(-24 * 3600);
});

test("a draft has one number in each year and organisation that it is moved to, and what was mailed stays", async () => {
  const { id } = await create({ issueDate: "2028-04-01", dueDate: "2031-03-31" });
  const numberAfter = async (change: Partial<Input<"invoices.update">>) =>
    (await call("invoices.update", { id, ...change })).documentNumber;
  expect(await numberAfter({ issueDate: "2029-03-31" })).toBe("INV-28-29-0001");
  const number = await numberAfter({ issueDate: "2027-04-30" });
  expect(number).toMatch(/^INV-27-28-/);
  expect(await numberAfter({ billingOrgId: advisory.id })).toBe("RAADV-27-28-0001");
  expect(await numberAfter({ issueDate: "2028-04-01", billingOrgId: rao.id })).toBe("INV-28-29-0001");
  expect(await numberAfter({ issueDate: "2027-04-30" })).toBe(number);
  await send(id);
  const { id: another } = await client("Other House");
  for (const change of [{ issueDate: "2027-03-31" }, { billingOrgId: advisory.id }, { clientId: another }]) {
    await expect(call("invoices.update", { id, ...change })).rejects.toThrow("no draft any more");
  }
  expect(await numberAfter({ issueDate: "2027-05-01" })).toBe(number);
});

test("one business never issues a number twice, though it was entered twice or anew", async () => {
  const enter = (gstin: string) => call("billingOrgs.create", { legalName: "Mehta & Sons", gstin });
  const numberFrom = async ({ id: billingOrgId }: { id: string }) =>
    (await create({ billingOrgId })).documentNumber;
  const first = await enter("27AAPFU0939F1ZV");
  expect(await numberFrom(first)).toBe("INV-26-27-0001");
  expect(await numberFrom(await enter("29AAPFU0939F1ZR"))).toBe("INV-26-27-0001");
  const second = await enter("27aapfu0939f1zv ");
  expect(await numberFrom(second)).toBe("INV-26-27-0002");
  await call("billingOrgs.delete", { id: second.id });
  expect(await numberFrom(first)).toBe("INV-26-27-0003");
  await call("billingOrgs.delete", { id: first.id });
  expect(await numberFrom(await enter("27AAPFU0939F1ZV"))).toBe("INV-26-27-0004");
  const again = await call("billingOrgs.create", { legalName: "Mehta & Sons" });
  expect(await numberFrom(again)).toBe("INV-26-27-0005");
});

test("no number comes twice under one GSTIN or in one organisation, and none is left out, whatever these change", async () => {
  const choices = {
    gstin: ["27AAPFU0939F1ZV", "29AAPFU0939F1ZR", ""],
    legalName: ["Oak & Co.", "Elm & Co."],
    invoicePrefix: ["OAK", "ELM"],
  };
  const orgs = await Promise.all(
    choices.legalName.map((legalName, at) =>
      call("billingOrgs.create", { legalName, gstin: choices.gstin[at], invoicePrefix: "OAK" }),
    ),
  );
  let seed = 7;
  const any = <T>(from: readonly T[]): T => {
    seed = (seed * 48271) % 2147483647;
    return from[seed % from.length];
  };
  /** What was given is read from the documents, as in a file from before. */
  const recount = async () => {
    await expect(fetch(server.address)).rejects.toThrow();
    const database = new DatabaseSync(join(server.context.settings.dataFolder, "kavlo.db"));
    const before = upgrades.findIndex((each) => String(each).includes("INSERT INTO documentSeries"));
    database.exec(`PRAGMA user_version = ${before}`);
    database.close();
  };
  const given = new Set<string>();
  for (let step = 0; step < 200; step++) {
    if (step === 100) await server.restart(recount);
    const at = any([0, 1]);
    const field = any(["gstin", "legalName", "invoicePrefix", undefined, undefined, undefined] as const);
    if (field) {
      orgs[at] = await call("billingOrgs.update", { id: orgs[at].id, [field]: any(choices[field]) });
      continue;
    }
    const { id, gstin, legalName } = orgs[at];
    const draft = await create({ billingOrgId: id, issueDate: "2032-04-01", dueDate: "2032-04-01" });
    const { documentNumber } = await call("invoices.update", { id: draft.id, status: "sent" });
    const [, beginning, last] = documentNumber.match(/(.*-)(\d+)$/) ?? [];
    for (const whose of [id, gstin || legalName]) {
      expect(given).not.toContain(`${whose} ${documentNumber}`);
      given.add(`${whose} ${documentNumber}`);
    }
    if (Number(last) > 1) expect(given).toContain(beginning + String(Number(last) - 1).padStart(4, "0"));
    given.add(documentNumber);
  }
});

test("an update replaces the lines, of which those that come back keep their ids, and empties what it names", async () => {
  const notice = { description: "Reply", price: 100 };
  const { id, lineItems } = await create({ note: "Thank you", lineItems: [line, notice] });
  await call("services.delete", { id: serviceId });
  const changed = await call("invoices.update", {
    id,
    note: "",
    lineItems: [{ ...notice, price: 200 }, { ...line, quantity: 3 }, { description: "New" }],
  });
  expect(changed).toMatchObject({ totalPayable: 4625 });
  expect(changed.note).toBeUndefined();
  expect(changed.lineItems.slice(0, 2).map((each) => each.id)).toEqual([lineItems[1].id, lineItems[0].id]);
  // Forms leave out the blanks at the ends of texts, also where they say what they were filled with.
  const spaced = await create({ lineItems: [{ description: "Reply " }] });
  const madeOf = (description: string) =>
    call("invoices.update", { id: spaced.id, lineItems: [notice], madeOf: { lineItems: [{ description }] } });
  await expect(madeOf("Answer")).rejects.toThrow("A colleague has changed this meanwhile");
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
  // Nobody is asked to pay into an account that is closed.
  const next = await accountOf(rao.id);
  expect(await call("invoices.get", { id })).toMatchObject({ bankAccountId: next.id });
});

test("money received fixes whose a document is and its least total, until the receipt is deleted", async () => {
  const { id } = await create({ lineItems: [{ description: "Audit", price: 2950 }] });
  const receipt = await pay(id, 1000);
  expect(await stateOf(id)).toEqual(["partially_paid", 1000, 1950]);
  const { id: another } = await client("Old House");
  for (const change of [
    { clientId: another },
    { billingOrgId: advisory.id },
    { lineItems: [{ description: "A" }] },
  ]) {
    await expect(call("invoices.update", { id, ...change })).rejects.toThrow("received");
  }
  await expect(call("invoices.delete", { id })).rejects.toThrow(receipt.documentNumber);
  await call("payments.delete", { id: receipt.id });
  expect(await stateOf(id)).toEqual(["draft", 0, 2950]);
});

test("a proforma is converted once, and what was received for it counts for its invoice", async () => {
  const fields = { lineItems: [{ description: "Audit", price: 2000 }], note: "As agreed" };
  const { id } = await create({
    ...fields,
    documentType: "proforma",
    issueDate: "2026-12-01",
    dueDate: "2026-12-11",
  });
  const receipt = await pay(id, 500);
  const invoice = await call("invoices.convertToInvoice", { id });
  expect(invoice).toMatchObject({
    documentType: "invoice",
    convertedFromProformaId: id,
    issueDate: "2027-01-05",
    dueDate: "2027-01-15",
    note: "As agreed",
    amountPaid: 500,
  });
  expect(await stateOf(id)).toEqual(["converted", 500, 1500]);
  const shown = async (invoiceId: string) => (await call("payments.list", { invoiceId })).items;
  expect(await shown(invoice.id)).toMatchObject([
    { id: receipt.id, allocations: [{ invoiceId: invoice.id }] },
  ]);
  expect(await shown(id)).toMatchObject([{ id: receipt.id, allocations: [{ invoiceId: id }] }]);
  await expect(call("invoices.convertToInvoice", { id })).rejects.toThrow("converted to INV");
  await expect(call("invoices.update", { id, note: "" })).rejects.toThrow("was converted");
  await expect(pay(id, 1)).rejects.toThrow("was converted");
  // It has no receipt of its own.
  await call("invoices.delete", { id: invoice.id });
  expect(await stateOf(id)).toEqual(["partially_paid", 500, 1500]);
});

test("tasks are billed once their invoice is out and paid with it, and follow it back", async () => {
  const { id: taskId } = await call("tasks.create", { clientId, name: "Audit", startDate: "2027-01-05" });
  const { id, lineItems, documentNumber } = await create({
    lineItems: [{ description: "Audit", price: 500, taskId }],
  });
  const marks = async () => {
    const { billingStatus, billingNo, paymentStatus, paymentNo, invoiceLineItemId } = await call(
      "tasks.get",
      {
        id: taskId,
      },
    );
    return [billingStatus, billingNo, paymentStatus, paymentNo, invoiceLineItemId];
  };
  const unbilled = ["Not Billed", undefined, "Not Paid", undefined, undefined];
  expect(await marks()).toEqual(unbilled);
  await send(id);
  expect(await marks()).toEqual(["Billed", documentNumber, "Not Paid", undefined, lineItems[0].id]);
  const receipt = await pay(id, 500);
  expect(await marks()).toEqual(["Billed", documentNumber, "Paid", receipt.documentNumber, lineItems[0].id]);
  // Work that is billed in two parts isn't paid with the second one alone.
  const first = await create({ lineItems: [{ description: "Advance", price: 100, taskId }] });
  expect((await marks())[2]).toBe("Paid");
  await send(first.id);
  expect((await marks())[2]).toBe("Not Paid");
  await call("invoices.delete", { id: first.id });
  await call("payments.delete", { id: receipt.id });
  expect(await marks()).toEqual(["Billed", documentNumber, "Not Paid", undefined, lineItems[0].id]);
  await call("invoices.delete", { id });
  expect(await marks()).toEqual(unbilled);
});

test("a line bills a task of its client or of his group, and loses another's alone", async () => {
  const [mill, shop, foreign] = await Promise.all(["Mill", "Shop", "Foreign"].map((name) => client(name)));
  const group = await call("clientGroups.create", { name: "Mill & Shop" });
  await call("clientGroups.linkClients", { groupId: group.id, clientIds: [mill.id, shop.id] });
  const task = { clientId: mill.id, name: "Audit", startDate: "2027-01-05" };
  const { id: taskId } = await call("tasks.create", task);
  const billed = { description: "Audit", hsnSac: "9982", quantity: 1, price: 500, taskId };
  const { id } = await create({ clientId: shop.id, lineItems: [billed] });
  const linesFor = async (clientId: string) =>
    (await call("invoices.update", { id, clientId })).lineItems.map(({ price, ...each }) => [
      price,
      each.taskId,
    ]);
  expect(await linesFor(mill.id)).toEqual([[500, taskId]]);
  expect(await linesFor(foreign.id)).toEqual([[500, undefined]]);
  const begun = await create({ clientId: foreign.id, lineItems: [billed] });
  await send(begun.id);
  const stateOfTask = async () => (await call("tasks.get", { id: taskId })).billingStatus;
  expect(await stateOfTask()).toBe("Not Billed");
  // What the group was billed stays billed when the group ends and the price is corrected.
  const { id: shared } = await create({ clientId: shop.id, lineItems: [billed] });
  await send(shared);
  await call("clientGroups.delete", { id: group.id });
  await call("invoices.update", { id: shared, lineItems: [{ ...billed, price: 400 }] });
  expect(await stateOfTask()).toBe("Billed");
});

/** The first page of a document's PDF. */
async function paperOf(id: string): Promise<string> {
  const { base64Data } = await call("invoices.downloadPdf", { id });
  const paper = await getDocument({ data: new Uint8Array(Buffer.from(base64Data, "base64")) }).promise;
  const { items } = await (await paper.getPage(1)).getTextContent();
  return items.map((item) => ("str" in item ? item.str : "")).join("");
}

test("a document that is out says what it said of its parties, until somebody saves it", async () => {
  const silk = await client("Old Name", { gstin: "27AAPFU0939F1ZV", city: "Pune" });
  const org = await call("billingOrgs.create", { legalName: "Rao Trust", city: "Nashik" });
  const account = { billingOrgId: org.id, accountName: "Rao", accountNumber: "1", ifsc: "A1" };
  const { id: bankAccountId } = await call("bankAccounts.create", { ...account, bankName: "Old Bank" });
  const lineItems = [{ description: "Audit", price: 100 }];
  const fields = { clientId: silk.id, billingOrgId: org.id, bankAccountId, lineItems };
  const [draft, mailed, paid] = [await create(fields), await create(fields), await create(fields)];
  await send(mailed.id);
  const receipt = await pay(paid.id, 100, { clientId: silk.id, billingOrgId: org.id });
  await call("clients.update", { id: silk.id, businessName: "New Name", city: "Surat" });
  await call("billingOrgs.update", { id: org.id, city: "Thane" });
  await call("bankAccounts.update", { id: bankAccountId, bankName: "New Bank" });

  const said = async ({ id }: { id: string }) => {
    const { seller, client: to, account: into } = (await call("invoices.get", { id })).parties;
    const all = [seller.city, to.businessName, to.city, into?.bankName];
    const paper = await paperOf(id);
    expect(all.filter((each) => !paper.includes(each!))).toEqual([]);
    return all.join(", ");
  };
  const [before, today] = ["Nashik, Old Name, Pune, Old Bank", "Thane, New Name, Surat, New Bank"];
  expect([await said(draft), await said(mailed), await said(paid)]).toEqual([today, before, before]);
  await call("invoices.update", { id: mailed.id });
  await call("payments.delete", { id: receipt.id });
  expect([await said(mailed), await said(paid)]).toEqual([today, today]);
});

test("documents that went out before anything was kept of them say what holds today", async () => {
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
  const mailed = await create({ ...fields, bankAccountId: second.id });
  const paid = await create({ ...fields, bankAccountId: closed.id });
  const [advised, converted] = [
    await create({ ...fields, documentType: "proforma" }),
    await create({ ...fields, documentType: "proforma" }),
  ];
  await call("bankAccounts.delete", { id: closed.id });
  await send(mailed.id);
  for (const { id } of [paid, advised]) await pay(id, 1, { clientId: silk.id, billingOrgId: org.id });
  const made = await call("invoices.convertToInvoice", { id: advised.id });
  const draft = await call("invoices.convertToInvoice", { id: converted.id });

  const documents = [mailed, paid, advised, converted, made, draft];
  const said = () => documents.map(({ id }) => firm.get("invoiceParties", id));
  const before = said();
  expect(before.map((each) => each?.account?.bankName)).toEqual([
    "Second",
    "Main",
    ...Array(4).fill(undefined),
  ]);
  expect(before.map((each) => each?.client.city)).toEqual([...Array(5).fill("Pune"), undefined]);
  store.prepare("DELETE FROM invoiceParties").run();
  const database = { exec: (sql: string) => store.prepare(sql).run() };
  const step = upgrades.find((each) => String(each).includes("invoiceParties"))!;
  step(database as unknown as Parameters<typeof step>[0]);
  expect(said()).toEqual(before);
});

test("an invoice that goes out is paid from its client's advances, the oldest first, and gives them back", async () => {
  const silk = await client("Early Payer");
  const lines = (price: number) => ({ lineItems: [{ description: "Audit", price, taxRatePercent: 18 }] });
  const draft = (price: number) => create({ clientId: silk.id, ...lines(price) });
  const advance = (amount: number, paymentDate: string) =>
    pay("", amount, { clientId: silk.id, paymentDate, allocations: [] });
  const late = await advance(1000, "2027-01-04");
  const early = await advance(5000, "2027-01-02");
  const leftOf = async () =>
    Promise.all([early, late].map(async ({ id }) => (await call("payments.get", { id })).unallocatedAmount));

  const first = await draft(2000);
  expect(await stateOf(first.id)).toEqual(["draft", 0, 2360]);
  // Nobody is asked for what he has paid.
  expect(await paperOf(first.id)).toContain("Balance ₹0.00");
  await send(first.id);
  expect(await stateOf(first.id)).toEqual(["paid", 2360, 0]);
  expect(await leftOf()).toEqual([2640, 1000]);
  const { items } = await call("auditLog.list", { entityType: "invoice", entityId: first.id, limit: 100 });
  expect(items.map(({ summary }) => summary)).toContain(
    `applied ₹2,360 of the advance ${early.documentNumber} to ${first.documentNumber}`,
  );

  const second = await draft(3000);
  await call("invoices.update", { id: second.id, status: "sent" });
  expect([await stateOf(second.id), await leftOf()]).toEqual([
    ["paid", 3540, 0],
    [0, 100],
  ]);
  await call("invoices.update", { id: second.id, ...lines(2000) });
  expect([await stateOf(second.id), await leftOf()]).toEqual([
    ["paid", 2360, 0],
    [280, 1000],
  ]);
  // One that comes to more takes them as well.
  await call("invoices.update", { id: first.id, ...lines(4000) });
  expect([await stateOf(first.id), await leftOf()]).toEqual([
    ["partially_paid", 3640, 1080],
    [0, 0],
  ]);
  // What somebody applies himself holds the invoice and its total.
  const own = await pay(first.id, 1080, { clientId: silk.id });
  await expect(call("invoices.update", { id: first.id, ...lines(500) })).rejects.toThrow(
    "₹1,080 was received",
  );
  await expect(call("invoices.delete", { id: first.id })).rejects.toThrow(own.documentNumber);
  await call("invoices.delete", { id: second.id });
  expect(await leftOf()).toEqual([2360, 0]);
});

test("advances pay what is due first, and again once they are given back", async () => {
  const { id: late } = await client("Late Payer");
  const draft = (price: number, dueDate: string) =>
    create({ clientId: late, dueDate, lineItems: [{ description: "Audit", price }] });
  const old = await draft(1000, "2027-01-06");
  await send(old.id);
  const received = await pay("", 1500, { clientId: late, allocations: [] });
  expect((await stateOf(old.id))[2]).toBe(1000);
  const next = await draft(800, "2027-01-31");
  expect(await paperOf(next.id)).toContain("Balance ₹300.00");
  await send(next.id);
  expect([await stateOf(old.id), await stateOf(next.id)]).toEqual([
    ["paid", 1000, 0],
    ["partially_paid", 500, 300],
  ]);
  // Until the next one goes out, it pays nothing.
  const later = await pay("", 5000, { clientId: late, allocations: [] });
  await call("invoices.update", { id: old.id, lineItems: [{ description: "Audit", price: 900 }] });
  expect(await stateOf(next.id)).toEqual(["partially_paid", 600, 200]);
  await call("invoices.delete", { id: old.id });
  expect(await stateOf(next.id)).toEqual(["paid", 800, 0]);
  expect(await call("payments.get", { id: received.id })).toMatchObject({ unallocatedAmount: 700 });
  expect(await call("payments.get", { id: later.id })).toMatchObject({ unallocatedAmount: 5000 });
});

test("what an invoice got from one advance at two times goes back as a whole", async () => {
  const { id: raised } = await client("Raised Payer");
  const draft = (price: number) => create({ clientId: raised, lineItems: [{ description: "Audit", price }] });
  const [first, next] = [await draft(1000), await draft(100)];
  const received = await pay("", 2000, { clientId: raised, allocations: [] });
  await send(first.id);
  await call("invoices.update", { id: first.id, lineItems: [{ description: "Audit", price: 1500 }] });
  await send(next.id);
  expect(await stateOf(first.id)).toEqual(["paid", 1500, 0]);
  await call("invoices.update", { id: first.id, lineItems: [{ description: "Audit", price: 400 }] });
  expect(await stateOf(first.id)).toEqual(["paid", 400, 0]);
  await call("invoices.delete", { id: first.id });
  expect(await call("payments.get", { id: received.id })).toMatchObject({ unallocatedAmount: 1900 });
});

test("a draft that had a receipt for a while keeps no advance once that is deleted", async () => {
  const { id: early } = await client("Early Bird");
  const draft = (dueDate: string) =>
    create({ clientId: early, dueDate, lineItems: [{ description: "Audit", price: 1000 }] });
  const [waiting, next] = [await draft("2027-01-06"), await draft("2027-01-31")];
  const mistaken = await pay(waiting.id, 300, { clientId: early });
  await pay("", 1500, { clientId: early, allocations: [] });
  await send(next.id);
  expect(await stateOf(waiting.id)).toEqual(["paid", 1000, 0]);
  await call("payments.delete", { id: mistaken.id });
  expect(await stateOf(waiting.id)).toEqual(["draft", 0, 1000]);
  expect(await stateOf(next.id)).toEqual(["paid", 1000, 0]);
});

test("the paper shows prices as they were typed, and a long note below the totals that it doesn't push away", async () => {
  const { id } = await create({
    note: "Please pay in time. ".repeat(95),
    lineItems: Array(12).fill({ description: "Share certificate", quantity: 1000, price: 12.3456 }),
  });
  const text = await paperOf(id);
  expect(text).toContain("₹12.3456 ₹12,345.60");
  expect(text).toMatch(/Balance ₹1,48,147.20Note: Please pay/);
});

test("a mail takes the PDF along, and only an accepted one makes the document sent", async () => {
  const { id, documentNumber } = await create({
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
  await expect(send(id)).rejects.toThrow("Nothing was sent");
  expect((await stateOf(id))[0]).toBe("draft");
  rmSync(outbox);
  await send(id);
  expect(server.lastMessage()).toContain(`filename=${documentNumber}.pdf`);
  expect((await stateOf(id))[0]).toBe("sent");
  const free = await create({ lineItems: [{ description: "First return, free of charge" }] });
  await send(free.id);
  server.advanceClock(16 * 24 * 3600);
  expect((await stateOf(id))[0]).toBe("overdue");
  expect(await stateOf(free.id)).toEqual(["paid", 0, 0]);
  await call("invoices.downloadPdf", { id, isSaved: true });
  const { items } = await call("auditLog.list", { entityType: "invoice", entityId: id, limit: 100 });
  expect(items.map(({ action }) => action.replace("invoice.", ""))).toEqual([
    "pdfDownloaded",
    "emailed",
    "created",
  ]);
});

test("while a mail is on its way, its invoice is out, and a draft again when it fails", async () => {
  const { id: another } = await client("Other House");
  const { id: busy } = await client("Busy House");
  const lineItems = [{ description: "Audit", price: 1000 }];
  const fields = { clientId: busy, dueDate: "2027-03-31", lineItems };
  const [first, second] = [await create(fields), await create(fields)];
  await pay(first.id, 700, { clientId: busy, allocations: [] });
  const sending = vi.spyOn(server.context, "sendServerMail").mockImplementationOnce(async () => {
    await expect(call("invoices.update", { id: first.id, clientId: another })).rejects.toThrow("no draft");
    await call("invoices.update", { id: second.id, status: "sent" });
    throw new Error("The line was cut");
  });
  await expect(send(first.id)).rejects.toThrow();
  sending.mockRestore();
  expect(await stateOf(first.id)).toEqual(["draft", 0, 1000]);
  expect(await stateOf(second.id)).toEqual(["sent", 0, 1000]);
  // The client may have it.
  vi.spyOn(server.context, "sendServerMail").mockRejectedValueOnce(
    createDeliveryUnknownError("office@rao.example"),
  );
  await expect(send(first.id)).rejects.toThrow("may have been sent");
  expect(await stateOf(first.id)).toEqual(["partially_paid", 700, 300]);
});

test.each([
  ["mails it too", (id: string) => send(id)],
  ["marks it as sent", (id: string) => call("invoices.update", { id, status: "sent" })],
])("an invoice whose mail fails stays out once a colleague %s", async (_, meanwhile) => {
  const { id } = await create({ dueDate: "2027-03-31", lineItems: [{ description: "Audit", price: 1000 }] });
  vi.spyOn(server.context, "sendServerMail").mockImplementationOnce(async () => {
    await meanwhile(id);
    throw new Error("The line was cut");
  });
  await expect(send(id)).rejects.toThrow();
  expect(await stateOf(id)).toEqual(["sent", 0, 1000]);
});

test("an invoice whose mail fails while the server stops is a draft again", async () => {
  const { id } = await create({ dueDate: "2027-03-31", lineItems: [{ description: "Audit", price: 1000 }] });
  let sent: Promise<void> | undefined;
  // Resolves when the invoice's PDF is ready, which may take seconds on a busy machine.
  await new Promise<void>((resolve) => {
    vi.spyOn(server.context, "sendServerMail").mockImplementationOnce(() => {
      resolve();
      return new Promise((_, reject) => setTimeout(reject, 300, new Error("The connection was lost")));
    });
    sent = expect(send(id)).rejects.toThrow();
  });
  await server.restart(() => expect(fetch(server.address)).rejects.toThrow());
  await sent;
  expect(await stateOf(id)).toEqual(["draft", 0, 1000]);
});

test("a mail that was sent is never reported as failed, even if nothing can be stored afterwards", async () => {
  const { id } = await create({ dueDate: "2027-03-31", lineItems: [{ description: "Audit", price: 1000 }] });
  const { id: taskId } = await call("tasks.create", { clientId, name: "Audit", startDate: "2027-01-05" });
  const letter = { to: ["office@silk.example"], subject: "Documents", body: "Please send them." };
  const setReadOnly = (value: 0 | 1) => server.context.store.prepare(`PRAGMA query_only = ${value}`).run();
  vi.spyOn(console, "error").mockImplementation(() => {});
  for (const sendMail of [
    () => send(id),
    () => call("taskDocumentRequests.sendEmail", { taskId, ...letter }),
  ]) {
    vi.spyOn(server.context, "sendServerMail").mockImplementationOnce(async () => void setReadOnly(1));
    expect(await sendMail().finally(() => setReadOnly(0))).toEqual({ sent: true });
  }
  expect(await stateOf(id)).toEqual(["sent", 0, 1000]);
});

test("tasks, colleagues and reminders beside an invoice stand in its log, and the same pair is linked once", async () => {
  const { id: invoiceId } = await create({ lineItems: [{ description: "Audit" }] });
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

test("who bills for his own corrects what he has billed to a colleague's client until taken off it, and nothing of the colleague's", async () => {
  const grants = (["view", "create", "edit", "delete"] as const).map((action) => {
    return { module: "invoices", action, scope: "own" } as const;
  });
  const clients = { module: "clients", action: "view", scope: "own" } as const;
  await call("roles.create", { name: "Biller", grants: [...grants, clients] });
  const bina = await server.hire(user, "Biller", "Bina Shah");
  const others = await create({ lineItems: [{ ...line, serviceId: undefined }] });
  const bill = () =>
    bina.call("invoices.create", {
      ...{ documentType: "invoice", billingOrgId: rao.id, clientId },
      ...{ issueDate: "2027-01-05", dueDate: "2027-01-20", lineItems: others.lineItems },
    });
  const own = await bill();
  const { id: another } = await client("Colleague's House", { assignedTo: user.id });
  const correct = (invoiceId: string) => [
    () => bina.call("invoices.update", { id: invoiceId, clientId: another }),
    () => bina.call("invoices.update", { id: invoiceId, note: "By bank, please" }),
    () => bina.call("invoiceFollowUps.create", { invoiceId, dueDate: "2027-01-21" }),
    () => bina.call("invoices.sendEmail", { id: invoiceId, to: ["office@silk.example"] }),
    () => bina.call("invoices.delete", { id: invoiceId }),
  ];
  for (const change of correct(others.id)) await expect(change()).rejects.toThrow("but not change it");
  expect(await bina.call("invoices.get", { id: others.id })).toMatchObject({ status: "draft" });
  for (const change of correct(own.id)) await change();

  // The server issues by night what she has set up.
  const fee = { frequency: "monthly", nextRunDate: "2027-02-05" } as const;
  const lineItemsTemplate = [{ description: "Fee", price: 100 }];
  const template = { billingOrgId: rao.id, clientId, ...fee, lineItemsTemplate };
  const { id } = await bina.call("recurringInvoiceTemplates.create", template);
  const byNight = server.context.store.firm(user.tenantId!, { id: null, now: server.context.clock.now });
  const issue = () =>
    createNextInvoice(byNight, byNight.getOrThrow("recurringInvoiceTemplates", id), "2027-02-05");
  for (const change of correct(issue().id)) await change();

  const before = [await bill(), issue()];
  const assignment = await call("clientAssignees.add", { clientId, userId: bina.user.id, role: "Assignee" });
  await call("clientAssignees.remove", { id: assignment.id });
  for (const { id: invoiceId } of [...before, issue()]) {
    for (const change of correct(invoiceId)) await expect(change()).rejects.toThrow("but not change it");
  }
  for (const change of correct((await bill()).id)) await change();

  // Another role ends nothing, nor does the client's end.
  const assign = (role: "Assignee" | "Auditor") =>
    call("clientAssignees.add", { clientId, userId: bina.user.id, role });
  const [first] = [await assign("Assignee"), await assign("Auditor")];
  const last = await bill();
  await call("clientAssignees.remove", { id: first.id });
  await call("clients.delete", { id: clientId });
  await bina.call("invoices.delete", { id: last.id });
});
