import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const { call, client } = await server.openFirm("Rao & Co.", "asha@rao.example");
const rao = await call("billingOrgs.create", { legalName: "Rao & Co." });
const advisory = await call("billingOrgs.create", { legalName: "Rao Advisory" });
const { id: silk } = await client("Silk House");
const { id: old } = await client("Old House");

const bill = (price: number, clientId = silk, billingOrgId = rao.id) =>
  call("invoices.create", {
    documentType: "invoice",
    billingOrgId,
    clientId,
    issueDate: "2027-01-05",
    dueDate: "2027-01-20",
    lineItems: [{ description: "Audit", price }],
  });
const receive = (amount: number, ...allocations: [invoiceId: string, amountApplied: number][]) =>
  call("payments.record", {
    billingOrgId: rao.id,
    clientId: silk,
    amount,
    method: "Cheque",
    paymentDate: "2027-01-05",
    allocations: allocations.map(([invoiceId, amountApplied]) => ({ invoiceId, amountApplied })),
  });

test("a receipt settles what its client owes its organisation, and no more", async () => {
  const { id, documentNumber } = await bill(1000);
  const foreign = await bill(1000, old);
  const others = await bill(1000, silk, advisory.id);
  await expect(receive(500, [id, 500.01])).rejects.toThrow("More is applied");
  await expect(receive(5000, [id, 600], [id, 500])).rejects.toThrow(
    `Only ₹1,000 is due for ${documentNumber}`,
  );
  await expect(receive(500, [foreign.id, 500])).rejects.toThrow("another client");
  await expect(receive(500, [others.id, 500])).rejects.toThrow("another billing organisation");
  expect(await receive(1000.006, [id, 333.33], [id, 333.33])).toMatchObject({
    documentNumber: "RCP-26-27-0001",
    amount: 1000.01,
    allocations: [{ invoiceId: id, amountApplied: 666.66 }],
    unallocatedAmount: 333.35,
  });
  const { items } = await call("payments.pendingInvoices", { clientId: silk });
  expect(items.map(({ id: each, amountDue }) => [each, amountDue])).toEqual([
    [others.id, 1000],
    [id, 333.34],
  ]);
});

test("the firm's books stay when their client is deleted, and what he owes can still be paid", async () => {
  await call("clients.delete", { id: silk });
  const receipts = (await call("payments.list", { clientId: silk })).items;
  expect(receipts).toMatchObject([{ clientName: "Silk House", billingOrgName: "Rao & Co." }]);
  const { items } = await call("invoices.list", { clientId: silk });
  expect(items.map(({ clientName, billingOrgName }) => [clientName, billingOrgName])).toEqual([
    ["Silk House", "Rao Advisory"],
    ["Silk House", "Rao & Co."],
  ]);
  const { id, balance } = items.find(({ billingOrgId }) => billingOrgId === rao.id)!;
  await expect(receive(balance)).rejects.toThrow("This client doesn't exist any more");
  await call("billingOrgs.delete", { id: rao.id });
  await receive(balance, [id, balance]);
  expect(await call("invoices.get", { id })).toMatchObject({ status: "paid", balance: 0 });
});
