import { randomUUID } from "node:crypto";
import type { Clock } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import { memoize } from "@server/store/memoize";
import { refuseField } from "@server/store/refusal";
import type { NewRecord } from "@server/store/tables";
import type { InvoiceRecord, PaymentRecord } from "@server/store/tables/invoices";
import { v7 as growingId } from "uuid";
import type { InvoiceStatus } from "@/contract/constants/invoices";
import type { Invoice, InvoiceLineItem } from "@/contract/invoices";
import { AMOUNT_TOO_LARGE_MESSAGE, isWithinAmountLimit, roundToPaise } from "@/contract/rupees";
import { documentTotals, lineAmounts, sumRupees } from "@/rules/invoices/money";
import {
  type ClientAndBillingOrg,
  listAdvances,
  payInvoicesFromAdvances,
  returnToAdvances,
  unallocatedAmount,
} from "./advances";
import { createBankAccountFinder } from "./billingOrgs";
import { nextDocumentNumber } from "./documentNumbers";
import { storePartiesOfIssuedInvoices } from "./invoiceParties";
import { keepCompletionTime, taskTitle } from "./tasks";

export type LineItemFields = Omit<InvoiceLineItem, "id" | "amount" | "total" | "sortOrder">;

/**
 * Ids of the documents whose payments count for this one: its own id, and that of the proforma it was converted from.
 */
export const invoiceAndProformaIds = ({
  id,
  convertedFromProformaId,
}: Pick<Invoice, "id" | "convertedFromProformaId">): string[] =>
  convertedFromProformaId ? [id, convertedFromProformaId] : [id];

/** Ids of the proformas among `documents` that were converted to a tax invoice. */
function listConvertedProformaIds(
  firm: Firm,
  documents: readonly InvoiceRecord[],
): ReadonlySet<string | undefined> {
  const proformas = documents.filter(({ documentType }) => documentType === "proforma");
  // The query below reads all invoices, even for a single proforma.
  if (proformas.length === 0) return new Set();
  const convertedFromProformaId = new Set(proformas.map(({ id }) => id));
  const convertedInvoices = firm.unrestricted.list("invoices", { convertedFromProformaId });
  return new Set(convertedInvoices.map((invoice) => invoice.convertedFromProformaId));
}

const MANY_DOCUMENTS = 1000;

/**
 * Adds status, amounts and names to documents. Pass all documents in one call, because every call reads the payments.
 */
export const describeInvoices = (firm: Firm, documents: readonly InvoiceRecord[], today: string): Invoice[] =>
  documents.map(createInvoiceDescriber(firm, documents, today));

export function createInvoiceDescriber(
  firm: Firm,
  documents: readonly InvoiceRecord[],
  today: string,
): (document: InvoiceRecord) => Invoice {
  const converted = listConvertedProformaIds(firm, documents);
  const amountsByInvoice = new Map<string, number[]>();
  // For thousands of documents, reading all payments is faster than searching for those of each document.
  const paymentFilter =
    documents.length < MANY_DOCUMENTS
      ? { invoiceIds: new Set(documents.flatMap(invoiceAndProformaIds)) }
      : {};
  for (const { allocations } of firm.unrestricted.list("payments", paymentFilter)) {
    for (const { invoiceId, amountApplied } of allocations) {
      const amounts = amountsByInvoice.get(invoiceId);
      if (amounts) amounts.push(amountApplied);
      else amountsByInvoice.set(invoiceId, [amountApplied]);
    }
  }
  const clientNames = firm.namesById("clients");
  const billingOrgNames = firm.namesById("billingOrgs");
  const findBankAccount = createBankAccountFinder(firm);
  return (document) => {
    const amountPaid = sumRupees(
      invoiceAndProformaIds(document).flatMap((id) => amountsByInvoice.get(id) ?? []),
    );
    return toInvoice(
      document,
      converted.has(document.id) ? "converted" : invoiceStatus(document, amountPaid, today),
      amountPaid,
      clientNames.get(document.clientId),
      billingOrgNames.get(document.billingOrgId),
      findBankAccount(document),
    );
  };
}

const toInvoice = memoize(
  (
    { sentAt, taskIds, numbers, bankAccountId: _, ...fields }: InvoiceRecord,
    status: InvoiceStatus,
    amountPaid: number,
    clientName: string | undefined,
    billingOrgName: string | undefined,
    bankAccountId: string | undefined,
  ): Invoice => ({
    status,
    amountPaid,
    balance: roundToPaise(fields.totalPayable - amountPaid),
    clientName,
    billingOrgName,
    bankAccountId,
    ...fields,
  }),
);

export const describeInvoice = (firm: Firm, document: InvoiceRecord, today: string): Invoice =>
  describeInvoices(firm, [document], today)[0];

function invoiceStatus(
  { sentAt, dueDate, totalPayable }: InvoiceRecord,
  amountPaid: number,
  today: string,
): InvoiceStatus {
  if (amountPaid > 0) return amountPaid < totalPayable ? "partially_paid" : "paid";
  if (!sentAt) return "draft";
  if (totalPayable === 0) return "paid";
  return dueDate < today ? "overdue" : "sent";
}

/**
 * Line items with ids and amounts, and the totals of the document. A line that was there before keeps its id, because
 * tasks and expenses refer to it.
 */
export function buildLineItems(
  newLines: readonly LineItemFields[],
  previousLines: readonly InvoiceLineItem[] = [],
) {
  const unmatchedLines = new Set(previousLines);
  const reuseId = (line: InvoiceLineItem | undefined) =>
    line && unmatchedLines.delete(line) ? line.id : undefined;
  const isSame = (one: LineItemFields, other: LineItemFields) =>
    one.taskId === other.taskId && one.serviceId === other.serviceId && one.description === other.description;
  const reusedIds = newLines.map((line) => reuseId([...unmatchedLines].find((known) => isSame(known, line))));
  const lineItems = newLines.map((line, sortOrder) => {
    const { amount, total } = lineAmounts(line);
    const id = reusedIds[sortOrder] ?? reuseId(previousLines[sortOrder]) ?? randomUUID();
    return { ...line, id, amount, total, sortOrder };
  });
  const taskIds = [...new Set(newLines.flatMap(({ taskId }) => taskId ?? []))];
  return { lineItems, taskIds, ...documentTotals(newLines) };
}

/**
 * Refuses a total of ₹10 trillion or more, and services or tasks that don't exist. Services and tasks in `before` are
 * accepted even if they were deleted since.
 */
export function checkLineItems(
  firm: Firm,
  lines: readonly LineItemFields[],
  before: readonly LineItemFields[] = [],
): void {
  if (!isWithinAmountLimit(documentTotals(lines).totalPayable))
    refuseField("lineItems", AMOUNT_TOO_LARGE_MESSAGE);
  const acceptedIds = new Set(before.flatMap(({ serviceId, taskId }) => [serviceId, taskId]));
  for (const { serviceId, taskId } of lines) {
    if (serviceId && !acceptedIds.has(serviceId)) firm.getOrThrow("services", serviceId);
    if (taskId && !acceptedIds.has(taskId)) firm.getOrThrow("tasks", taskId);
  }
}

/**
 * Removes other clients' tasks from the lines, or they would be marked as billed. Tasks of clients in the same group
 * stay, and tasks that `before` already billed to this client.
 */
export function unlinkOtherClientsTasks(
  { unrestricted }: Firm,
  clientId: string,
  lines: readonly LineItemFields[],
  before?: Pick<Invoice, "clientId" | "lineItems">,
): readonly LineItemFields[] {
  if (!lines.some(({ taskId }) => taskId)) return lines;
  const groupId = new Set(
    unrestricted.list("clientGroupMembers", { clientId }).map((member) => member.groupId),
  );
  const members = unrestricted.list("clientGroupMembers", { groupId });
  const groupClientIds = new Set([clientId, ...members.map((member) => member.clientId)]);
  const billedTaskIds = new Set(
    before?.clientId === clientId ? before.lineItems.map(({ taskId }) => taskId) : [],
  );
  const canBillTask = (taskId: string) =>
    billedTaskIds.has(taskId) ||
    groupClientIds.has(unrestricted.getIncludingDeleted("tasks", taskId)?.clientId ?? "");
  return lines.map((line) =>
    line.taskId && !canBillTask(line.taskId) ? { ...line, taskId: undefined } : line,
  );
}

type ComputedFields = "documentNumber" | "subTotal" | "taxTotal" | "totalPayable" | "taskIds" | "lineItems";

/**
 * Adds a draft with the next document number. `addedFor` is the id of the member who counts as its creator if the
 * server adds it by itself.
 */
export function addInvoice(
  firm: Firm,
  {
    lineItems,
    ...fields
  }: Omit<NewRecord<"invoices">, ComputedFields> & { lineItems: readonly LineItemFields[] },
  addedFor?: string | null,
): InvoiceRecord {
  const { billingOrgId, documentType: kind, issueDate: day, convertedFromProformaId } = fields;
  return firm.runInTransaction(() => {
    const documentNumber = nextDocumentNumber(firm, { billingOrgId, kind, day });
    const proforma = convertedFromProformaId
      ? firm.unrestricted.get("invoices", convertedFromProformaId)
      : undefined;
    const lines = buildLineItems(unlinkOtherClientsTasks(firm, fields.clientId, lineItems, proforma));
    // Time-based ids keep documents that are created at the same moment in the order of their numbers.
    const invoice = { id: growingId(), ...fields, ...lines, documentNumber };
    return firm.add("invoices", invoice, addedFor ? { metadata: { addedFor } } : {});
  });
}

/** Call this after payments or the status of documents have changed. */
export function updateStoredPartiesAndTaskBilling(
  firm: Firm,
  documents: readonly InvoiceRecord[],
  today: string,
): void {
  const { unrestricted } = firm;
  // The status of a proforma depends on the invoice that it was converted to.
  const documentsToUpdate = unrestricted.list("invoices", {
    id: new Set(documents.flatMap(invoiceAndProformaIds)),
  });
  storePartiesOfIssuedInvoices(firm, describeInvoices(unrestricted, documentsToUpdate, today));
  updateTaskBilling(
    firm,
    documents.flatMap(({ taskIds }) => taskIds),
    today,
  );
}

/** A client's unpaid tax invoices from one billing organisation, earliest due date first. */
function listUnpaidInvoices(
  firm: Firm,
  { clientId, billingOrgId }: ClientAndBillingOrg,
  today: string,
): Invoice[] {
  const invoices = firm.unrestricted
    .list("invoices", { clientId })
    .filter((each) => each.billingOrgId === billingOrgId && each.documentType === "invoice");
  return describeInvoices(firm, invoices, today)
    .filter(({ status, balance }) => status !== "draft" && balance > 0)
    .sort(compareByDueDate);
}

const compareByDueDate = (one: Invoice, other: Invoice): number =>
  one.dueDate.localeCompare(other.dueDate) || one.createdAt.localeCompare(other.createdAt);

/**
 * Pays a client's unpaid invoices from advances. All advances must be from the same client to the same billing
 * organisation.
 */
export function payClientInvoicesFromAdvances(
  firm: Firm,
  advances: readonly PaymentRecord[],
  today: string,
): void {
  if (advances.length === 0) return;
  const id = payInvoicesFromAdvances(firm, advances, listUnpaidInvoices(firm, advances[0], today));
  updateStoredPartiesAndTaskBilling(firm, firm.unrestricted.list("invoices", { id }), today);
}

/**
 * Marks a document as sent, even if it already was. A tax invoice is then paid from the client's advances. Returns the
 * new `sentAt`, which `revertToDraft` needs.
 */
export function issueInvoice(firm: Firm, id: string, clock: Clock): string {
  return firm.runInTransaction(() => {
    const draft = firm.getOrThrow("invoices", id);
    const sentAt = clock.now();
    const document = firm.unrestricted.write("invoices", { ...draft, sentAt });
    if (draft.sentAt) return sentAt;
    const today = clock.today();
    if (document.documentType === "invoice")
      payClientInvoicesFromAdvances(firm, listAdvances(firm, document), today);
    updateStoredPartiesAndTaskBilling(firm, [document], today);
    return sentAt;
  });
}

/** Makes a document a draft again after it couldn't be sent, unless another user has issued it since `sentAt`. */
export function revertToDraft(firm: Firm, id: string, sentAt: string, clock: Clock): void {
  firm.runInTransaction(() => {
    const document = firm.get("invoices", id);
    if (document?.sentAt !== sentAt) return;
    returnToAdvances(firm, document);
    const { sentAt: _, ...draft } = document;
    updateStoredPartiesAndTaskBilling(firm, [firm.unrestricted.write("invoices", draft)], clock.today());
  });
}

/** Describes a document as if it were issued now, with the advances that would then pay it. */
export function previewIssuedInvoice(firm: Firm, document: InvoiceRecord, today: string): Invoice {
  const invoice = describeInvoice(firm, document, today);
  if (document.sentAt || document.documentType !== "invoice") return invoice;
  const advance = sumRupees(listAdvances(firm, invoice).map(unallocatedAmount));
  const earlierInvoices = listUnpaidInvoices(firm, invoice, today).filter(
    (other) => compareByDueDate(other, invoice) < 0,
  );
  const remainingAdvance = roundToPaise(advance - sumRupees(earlierInvoices.map(({ balance }) => balance)));
  const amountFromAdvances = Math.max(0, Math.min(invoice.balance, remainingAdvance));
  return {
    ...invoice,
    amountPaid: roundToPaise(invoice.amountPaid + amountFromAdvances),
    balance: roundToPaise(invoice.balance - amountFromAdvances),
  };
}

/** A task is "Billed" once a tax invoice for it is issued, and "Paid" once all invoices for it are paid. */
function updateTaskBilling(firm: Firm, taskIds: Iterable<string>, today: string): void {
  const { unrestricted } = firm;
  const ids = new Set(taskIds);
  if (ids.size === 0) return;
  const invoices = unrestricted.list("invoices", { taskIds: ids, documentType: "invoice" });
  const issued = describeInvoices(unrestricted, invoices, today).filter(({ status }) => status !== "draft");
  for (const id of ids) {
    const task = unrestricted.get("tasks", id);
    const taskInvoices = issued.filter(({ lineItems }) => lineItems.some(({ taskId }) => taskId === id));
    const [firstInvoice] = taskInvoices;
    // Tasks that no invoice has billed keep the status that a user has set by hand.
    if (!task || (!firstInvoice && !task.invoiceLineItemId)) continue;
    const line = firstInvoice?.lineItems.find(({ taskId }) => taskId === id);
    const isPaid = firstInvoice && taskInvoices.every(({ status }) => status === "paid");
    const [receipt] = isPaid
      ? unrestricted.list("payments", { invoiceIds: new Set(invoiceAndProformaIds(firstInvoice)) })
      : [];
    const billingFields = {
      invoiceLineItemId: line?.id ?? null,
      billingStatus: firstInvoice ? "Billed" : "Not Billed",
      billingNo: firstInvoice?.documentNumber ?? null,
      paymentStatus: isPaid ? "Paid" : "Not Paid",
      paymentNo: receipt?.documentNumber ?? null,
    } as const;
    const summary = `marked the task ${taskTitle(firm, task)} as ${billingFields.billingStatus} and ${billingFields.paymentStatus}`;
    keepCompletionTime(unrestricted, task, () => unrestricted.edit("tasks", id, billingFields, { summary }));
  }
}
