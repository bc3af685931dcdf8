import { randomUUID } from "node:crypto";
import type { Clock } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import { refuseField } from "@server/store/refusal";
import { remembering } from "@server/store/remembering";
import type { New } from "@server/store/tables";
import type { InvoiceRecord, PaymentRecord } from "@server/store/tables/invoices";
import { v7 as growingId } from "uuid";
import type { InvoiceStatus } from "@/contract/choices/invoices";
import type { Invoice, InvoiceLineItem } from "@/contract/invoices";
import { isMoney, NO_MONEY, toPaisa } from "@/contract/rupees";
import { amountsOf, sumOf, totalsOf } from "@/rules/invoices/money";
import { advancesOf, giveBack, type Parties, payFromAdvances, unallocatedOf } from "./advances";
import { openAccounts } from "./billingOrgs";
import { nextDocumentNumber } from "./documentNumbers";
import { keepParties } from "./invoiceParties";
import { besideItsState, titleOf } from "./tasks";

export type LineFields = Omit<InvoiceLineItem, "id" | "amount" | "total" | "sortOrder">;

/** Where money for a document may have been put: also on the proforma that it was made from. */
export const paidThrough = ({
  id,
  convertedFromProformaId,
}: Pick<Invoice, "id" | "convertedFromProformaId">): string[] =>
  convertedFromProformaId ? [id, convertedFromProformaId] : [id];

/** Which of these documents a tax invoice was made from. */
function convertedAmong(firm: Firm, documents: readonly InvoiceRecord[]): ReadonlySet<string | undefined> {
  const proformas = documents.filter(({ documentType }) => documentType === "proforma");
  // The search looks at every invoice, however few are asked for.
  if (proformas.length === 0) return new Set();
  const convertedFromProformaId = new Set(proformas.map(({ id }) => id));
  const made = firm.whole.list("invoices", { convertedFromProformaId });
  return new Set(made.map((invoice) => invoice.convertedFromProformaId));
}

const MANY = 1000;

/** Documents with their state and money, which are read once for all of them. */
export const describeInvoices = (firm: Firm, documents: readonly InvoiceRecord[], today: string): Invoice[] =>
  documents.map(invoiceDescriber(firm, documents, today));

export function invoiceDescriber(
  firm: Firm,
  documents: readonly InvoiceRecord[],
  today: string,
): (document: InvoiceRecord) => Invoice {
  const converted = convertedAmong(firm, documents);
  const applied = new Map<string, number[]>();
  // To look for each of thousands takes longer than to go through all payments.
  const sought = documents.length < MANY ? { invoiceIds: new Set(documents.flatMap(paidThrough)) } : {};
  for (const { allocations } of firm.whole.list("payments", sought)) {
    for (const { invoiceId, amountApplied } of allocations) {
      const amounts = applied.get(invoiceId);
      if (amounts) amounts.push(amountApplied);
      else applied.set(invoiceId, [amountApplied]);
    }
  }
  const clientNames = firm.names("clients");
  const billingOrgNames = firm.names("billingOrgs");
  const accountOf = openAccounts(firm);
  return (document) => {
    const amountPaid = sumOf(paidThrough(document).flatMap((id) => applied.get(id) ?? []));
    return described(
      document,
      converted.has(document.id) ? "converted" : statusOf(document, amountPaid, today),
      amountPaid,
      clientNames.get(document.clientId),
      billingOrgNames.get(document.billingOrgId),
      accountOf(document),
    );
  };
}

const described = remembering(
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
    balance: toPaisa(fields.totalPayable - amountPaid),
    clientName,
    billingOrgName,
    bankAccountId,
    ...fields,
  }),
);

export const describeInvoice = (firm: Firm, document: InvoiceRecord, today: string): Invoice =>
  describeInvoices(firm, [document], today)[0];

function statusOf(
  { sentAt, dueDate, totalPayable }: InvoiceRecord,
  amountPaid: number,
  today: string,
): InvoiceStatus {
  if (amountPaid > 0) return amountPaid < totalPayable ? "partially_paid" : "paid";
  if (!sentAt) return "draft";
  if (totalPayable === 0) return "paid";
  return dueDate < today ? "overdue" : "sent";
}

/** What is kept of a document's lines. One that comes back keeps its id, since tasks and expenses point at it. */
export function linesWith(given: readonly LineFields[], before: readonly InvoiceLineItem[] = []) {
  const left = new Set(before);
  const take = (line: InvoiceLineItem | undefined) => (line && left.delete(line) ? line.id : undefined);
  const isSame = (one: LineFields, other: LineFields) =>
    one.taskId === other.taskId && one.serviceId === other.serviceId && one.description === other.description;
  const same = given.map((line) => take([...left].find((known) => isSame(known, line))));
  const lineItems = given.map((line, sortOrder) => {
    const { amount, total } = amountsOf(line);
    const id = same[sortOrder] ?? take(before[sortOrder]) ?? randomUUID();
    return { ...line, id, amount, total, sortOrder };
  });
  const taskIds = [...new Set(given.flatMap(({ taskId }) => taskId ?? []))];
  return { lineItems, taskIds, ...totalsOf(given) };
}

/** Services and tasks must be there. What the lines held before is taken, though it was deleted since. */
export function checkLines(
  firm: Firm,
  lines: readonly LineFields[],
  before: readonly LineFields[] = [],
): void {
  if (!isMoney(totalsOf(lines).totalPayable)) refuseField("lineItems", NO_MONEY);
  const known = new Set(before.flatMap(({ serviceId, taskId }) => [serviceId, taskId]));
  for (const { serviceId, taskId } of lines) {
    if (serviceId && !known.has(serviceId)) firm.need("services", serviceId);
    if (taskId && !known.has(taskId)) firm.need("tasks", taskId);
  }
}

/**
 * Lines as they bill a client: each keeps its task only if that is his, or another's of his group. What was begun for one
 * client and given to another would mark the first one's work as billed. What he was billed `before` stays billed, also
 * once the group has ended.
 */
export function withOwnTasks(
  { whole }: Firm,
  clientId: string,
  lines: readonly LineFields[],
  before?: Pick<Invoice, "clientId" | "lineItems">,
): readonly LineFields[] {
  if (!lines.some(({ taskId }) => taskId)) return lines;
  const groupId = new Set(whole.list("clientGroupMembers", { clientId }).map((member) => member.groupId));
  const members = whole.list("clientGroupMembers", { groupId });
  const clients = new Set([clientId, ...members.map((member) => member.clientId)]);
  const billed = new Set(before?.clientId === clientId ? before.lineItems.map(({ taskId }) => taskId) : []);
  const isOwn = (taskId: string) =>
    billed.has(taskId) || clients.has(whole.recall("tasks", taskId)?.clientId ?? "");
  return lines.map((line) => (line.taskId && !isOwn(line.taskId) ? { ...line, taskId: undefined } : line));
}

type Computed = "documentNumber" | "subTotal" | "taxTotal" | "totalPayable" | "taskIds" | "lineItems";

/** Issues a document with the next number. It is to be changed by who adds it, or by whom it is added for. */
export function addInvoice(
  firm: Firm,
  { lineItems, ...fields }: Omit<New<"invoices">, Computed> & { lineItems: readonly LineFields[] },
  addedFor?: string | null,
): InvoiceRecord {
  const { billingOrgId, documentType: kind, issueDate: day, convertedFromProformaId } = fields;
  return firm.together(() => {
    const documentNumber = nextDocumentNumber(firm, { billingOrgId, kind, day });
    const proforma = convertedFromProformaId
      ? firm.whole.get("invoices", convertedFromProformaId)
      : undefined;
    const lines = linesWith(withOwnTasks(firm, fields.clientId, lineItems, proforma));
    // Ids that grow with time keep the documents of one moment, as recurring ones are, in the order of their numbers.
    const invoice = { id: growingId(), ...fields, ...lines, documentNumber };
    return firm.add("invoices", invoice, addedFor ? { metadata: { addedFor } } : {});
  });
}

/** Brings up to date what follows from how documents stand, which money and mails change. */
export function settle(firm: Firm, documents: readonly InvoiceRecord[], today: string): void {
  const { whole } = firm;
  // A proforma stands by what was made of it.
  const affected = whole.list("invoices", { id: new Set(documents.flatMap(paidThrough)) });
  keepParties(firm, describeInvoices(whole, affected, today));
  markTasks(
    firm,
    documents.flatMap(({ taskIds }) => taskIds),
    today,
  );
}

/** What a client owes an organisation for tax invoices, what is due first before all else. */
function owedBy(firm: Firm, { clientId, billingOrgId }: Parties, today: string): Invoice[] {
  const invoices = firm.whole
    .list("invoices", { clientId })
    .filter((each) => each.billingOrgId === billingOrgId && each.documentType === "invoice");
  return describeInvoices(firm, invoices, today)
    .filter(({ status, balance }) => status !== "draft" && balance > 0)
    .sort(firstDue);
}

const firstDue = (one: Invoice, other: Invoice): number =>
  one.dueDate.localeCompare(other.dueDate) || one.createdAt.localeCompare(other.createdAt);

/** Pays what a client owes from what he has paid in advance: he wouldn't understand why he is asked for it. */
export function spendAdvances(firm: Firm, advances: readonly PaymentRecord[], today: string): void {
  if (advances.length === 0) return;
  const id = payFromAdvances(firm, advances, owedBy(firm, advances[0], today));
  settle(firm, firm.whole.list("invoices", { id }), today);
}

/** Marks a document as out, also one that is out already. Answers the instant, by which it can be taken back. */
export function issue(firm: Firm, id: string, clock: Clock): string {
  return firm.together(() => {
    const draft = firm.need("invoices", id);
    const sentAt = clock.now();
    const document = firm.whole.write("invoices", { ...draft, sentAt });
    if (draft.sentAt) return sentAt;
    const today = clock.today();
    if (document.documentType === "invoice") spendAdvances(firm, advancesOf(firm, document), today);
    settle(firm, [document], today);
    return sentAt;
  });
}

/** Makes a document a draft again that didn't get to its client after all, unless somebody else has issued it since. */
export function takeBack(firm: Firm, id: string, sentAt: string, clock: Clock): void {
  firm.together(() => {
    const document = firm.get("invoices", id);
    if (document?.sentAt !== sentAt) return;
    giveBack(firm, document);
    const { sentAt: _, ...draft } = document;
    settle(firm, [firm.whole.write("invoices", draft)], clock.today());
  });
}

/** A document as it goes out now. */
export function asIssued(firm: Firm, document: InvoiceRecord, today: string): Invoice {
  const invoice = describeInvoice(firm, document, today);
  if (document.sentAt || document.documentType !== "invoice") return invoice;
  const advance = sumOf(advancesOf(firm, invoice).map(unallocatedOf));
  const dueBefore = owedBy(firm, invoice, today).filter((other) => firstDue(other, invoice) < 0);
  const left = toPaisa(advance - sumOf(dueBefore.map(({ balance }) => balance)));
  const paid = Math.max(0, Math.min(invoice.balance, left));
  return {
    ...invoice,
    amountPaid: toPaisa(invoice.amountPaid + paid),
    balance: toPaisa(invoice.balance - paid),
  };
}

/** Brings the marks of tasks to what the tax invoices say that bill them: billed once one is out, paid once all are. */
function markTasks(firm: Firm, taskIds: Iterable<string>, today: string): void {
  const { whole } = firm;
  const ids = new Set(taskIds);
  if (ids.size === 0) return;
  const invoices = whole.list("invoices", { taskIds: ids, documentType: "invoice" });
  const issued = describeInvoices(whole, invoices, today).filter(({ status }) => status !== "draft");
  for (const id of ids) {
    const task = whole.get("tasks", id);
    const bills = issued.filter(({ lineItems }) => lineItems.some(({ taskId }) => taskId === id));
    const [bill] = bills;
    // What somebody marked by hand stays, as long as no invoice speaks of it.
    if (!task || (!bill && !task.invoiceLineItemId)) continue;
    const line = bill?.lineItems.find(({ taskId }) => taskId === id);
    const isPaid = bill && bills.every(({ status }) => status === "paid");
    const [receipt] = isPaid ? whole.list("payments", { invoiceIds: new Set(paidThrough(bill)) }) : [];
    const marks = {
      invoiceLineItemId: line?.id ?? null,
      billingStatus: bill ? "Billed" : "Not Billed",
      billingNo: bill?.documentNumber ?? null,
      paymentStatus: isPaid ? "Paid" : "Not Paid",
      paymentNo: receipt?.documentNumber ?? null,
    } as const;
    const summary = `marked the task ${titleOf(firm, task)} as ${marks.billingStatus} and ${marks.paymentStatus}`;
    besideItsState(whole, task, () => whole.edit("tasks", id, marks, { summary }));
  }
}
