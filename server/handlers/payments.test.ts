import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const { call, client } = await server.openFirm("Rao & Co.", "asha@rao.example");
const rao = await call("billingOrgs.create", { legalName: "Rao & Co." });
const advisory = await call("billingOrgs.create", { legalName: "Rao Advisory" });
const { id: silkId } = await client("Silk House");
const { id: oldHouseId } = await client("Old House");

const createInvoice = (price: number, clientId = silkId, billingOrgId = rao.id) =>
  call("invoices.create", {
    documentType: "invoice",
    billingOrgId,
    clientId,
    issueDate: "2027-01-05",
    dueDate: "2027-01-20",
    lineItems: [{ description: "Audit", price }],
  });
const recordPayment = (amount: number, ...allocations: [invoiceId: string, amountApplied: number][]) =>
  call("payments.record", {
    billingOrgId: rao.id,
    clientId: silkId,
    amount,
    method: "Cheque",
    paymentDate: "2027-01-05",
    allocations: allocations.map(([invoiceId, amountApplied]) => ({ invoiceId, amountApplied })),
  });

test("a payment can be allocated only to documents of the same client and organisation, up to their balance", async () => {
  const { id, documentNumber } = await createInvoice(1000);
  const otherClientsInvoice = await createInvoice(1000, oldHouseId);
  const otherOrganisationsInvoice = await createInvoice(1000, silkId, advisory.id);
  await expect(recordPayment(500, [id, 500.01])).rejects.toThrow(
    "The amounts for the invoices add up to more",
  );
  await expect(recordPayment(5000, [id, 600], [id, 500])).rejects.toThrow(
    `Only ₹1,000 is due for ${documentNumber}`,
  );
  await expect(recordPayment(500, [otherClientsInvoice.id, 500])).rejects.toThrow("another client");
  await expect(recordPayment(500, [otherOrganisationsInvoice.id, 500])).rejects.toThrow(
    "another billing organisation",
  );
  expect(await recordPayment(1000.006, [id, 333.33], [id, 333.33])).toMatchObject({
    documentNumber: "RCP-26-27-0001",
    amount: 1000.01,
    allocations: [{ invoiceId: id, amountApplied: 666.66 }],
    unallocatedAmount: 333.35,
  });
  const { items } = await call("payments.pendingInvoices", { clientId: silkId });
  expect(items.map(({ id: each, amountDue }) => [each, amountDue])).toEqual([
    [otherOrganisationsInvoice.id, 1000],
    [id, 333.34],
  ]);
});

test("invoices and payments of a deleted client stay, and the invoices can still be paid", async () => {
  await call("clients.delete", { id: silkId });
  const receipts = (await call("payments.list", { clientId: silkId })).items;
  expect(receipts).toMatchObject([{ clientName: "Silk House", billingOrgName: "Rao & Co." }]);
  const { items } = await call("invoices.list", { clientId: silkId });
  expect(items.map(({ clientName, billingOrgName }) => [clientName, billingOrgName])).toEqual([
    ["Silk House", "Rao Advisory"],
    ["Silk House", "Rao & Co."],
  ]);
  const { id, balance } = items.find(({ billingOrgId }) => billingOrgId === rao.id)!;
  await expect(recordPayment(balance)).rejects.toThrow("This client doesn't exist any more");
  await call("billingOrgs.delete", { id: rao.id });
  await recordPayment(balance, [id, balance]);
  expect(await call("invoices.get", { id })).toMatchObject({ status: "paid", balance: 0 });
});
