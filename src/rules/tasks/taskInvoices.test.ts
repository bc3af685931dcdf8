import { expect, test } from "vitest";
import type { Invoice } from "@/contract/invoices";
import { findBillingInvoice, findTaskInvoices, taskRevenue } from "./taskInvoices";

const TASK = { id: "task", invoiceLineItemId: "billed" };
const invoice = (id: string, status: string, ...lineItems: object[]) =>
  ({ id, status, lineItems }) as unknown as Invoice;

const proforma = invoice("proforma", "converted", {
  id: "l1",
  taskId: "task",
  description: "Audit",
  amount: 1000,
});
const made = invoice(
  "made",
  "sent",
  { id: "l2", taskId: "task", description: "Audit", amount: 1000 },
  { id: "billed", description: "Travel", amount: 500.1 },
  { id: "l3", taskId: "another", description: "Returns", amount: 70 },
);
const others = invoice("others", "paid", { id: "l4", amount: 9 });

test("a task's invoice lines are found by both ids, and a converted proforma isn't counted twice", () => {
  const found = findTaskInvoices(TASK, [others, proforma, made]);
  expect(found.map(({ id, billedFor, amount }) => [id, billedFor, amount])).toEqual([
    ["proforma", "Audit", 1000],
    ["made", "Audit, Travel", 1500.1],
  ]);
  expect(taskRevenue(found)).toBe(1500.1);
});

test("the billing invoice is only found by the task's invoice line", () => {
  expect(findBillingInvoice(TASK, [proforma, made])).toBe(made);
  expect(findBillingInvoice({ id: "task" }, [proforma, made])).toBeUndefined();
});
