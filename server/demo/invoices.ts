import { randomUUID } from "node:crypto";
import { nextDocumentNumber } from "@server/business/documentNumbers";
import { addInvoice, type LineFields, settle } from "@server/business/invoices";
import type { RecordOf } from "@server/store/tables";
import type { InvoiceRecord } from "@server/store/tables/invoices";
import type { ServiceRecord } from "@server/store/tables/services";
import type { PaymentMethod } from "@/contract/choices/payments";
import { toPaisa } from "@/contract/rupees";
import type { Demo } from "./demoFirm";

const BILLER = "Nisha Kulkarni";
const DAYS_TO_PAY = 15;
const DAYS_BACK = 365;
/** How often a client has a bill. */
const BILLED_EACH_DAYS = 91;
const METHODS: PaymentMethod[] = ["Bank Transfer", "UPI", "Bank Transfer", "Cheque"];
/** What else the partners advise on, each a proforma first. */
const ADVICE = [
  ["Valuation for the new investors", 45_000],
  ["Transfer pricing study", 80_000],
  ["Due diligence of a supplier", 60_000],
  ["Restructuring of the family's holdings", 35_000],
  ["Setting up of a branch abroad", 52_500],
  ["Training in the new accounts", 18_000],
] as const;

const lineOf = (
  { id: serviceId, name, sacCode, fee, taxRatePercent }: ServiceRecord,
  quantity = 1,
): LineFields => ({
  serviceId,
  description: name,
  hsnSac: sacCode,
  quantity,
  price: fee ?? 0,
  taxRatePercent,
});

/** A year of bills, most of them paid, with the receipts; what was begun lately is still a draft. */
export function fillInvoices(demo: Demo): void {
  const { records, as, at, day } = demo;
  const [firm, advisory] = ["Iyer Qureshi & Co.", "IQ Advisory Private Limited"].map((name) => {
    const org = records.list("billingOrgs").find(({ legalName }) => legalName === name)!;
    const [account] = records.list("bankAccounts", { billingOrgId: org.id });
    return { billingOrgId: org.id, bankAccountId: account.id };
  });
  const services = new Map(records.list("services").map((service) => [service.id, service]));
  const clients = records.list("clients").filter(({ status }) => status === "Active");
  const waiting = new Set(records.list("tasks").filter(({ billingStatus }) => billingStatus === "Billed"));

  /** The work that is done by a day and on no bill yet; of months long past, what the client takes. */
  const linesFor = (clientId: string, daysAgo: number): LineFields[] => {
    const until = day(-daysAgo);
    const done = [...waiting].filter(
      (task) => task.clientId === clientId && task.serviceId && task.updatedAt.slice(0, 10) < until,
    );
    for (const task of done) waiting.delete(task);
    if (done.length > 0) {
      return done.flatMap(({ id: taskId, name: description, serviceId = "", periodKey }) => {
        const service = services.get(serviceId);
        return service ? { ...lineOf(service), taskId, description, servicePeriodKey: periodKey } : [];
      });
    }
    return records
      .list("clientServiceEnrollments", { clientId })
      .flatMap(({ serviceId }) => services.get(serviceId) ?? [])
      .filter(({ frequency }) => frequency === "Monthly" || frequency === "Quarterly")
      .map((service) => lineOf(service, service.frequency === "Monthly" ? 3 : 1));
  };

  const received: [daysAgo: number, invoice: InvoiceRecord, amount: number][] = [];
  const receive = ([daysAgo, invoice, amountApplied]: (typeof received)[number], number: number) => {
    const { billingOrgId, clientId, bankAccountId, id: invoiceId } = invoice;
    const biller = as(BILLER, at(-daysAgo, "16:20"));
    biller.add("payments", {
      billingOrgId,
      clientId,
      bankAccountId,
      amount: amountApplied,
      method: METHODS[number % METHODS.length],
      paymentDate: day(-daysAgo),
      referenceNumber: number % 4 === 1 ? `UPI${4_100_000_000 + number * 7919}` : undefined,
      documentNumber: nextDocumentNumber(biller, { billingOrgId, kind: "receipt", day: day(-daysAgo) }),
      allocations: [{ id: randomUUID(), invoiceId, amountApplied }],
      invoiceIds: [invoiceId],
    });
    settle(biller, [invoice], day(-daysAgo));
  };

  const issue = (
    daysAgo: number,
    fields: Pick<InvoiceRecord, "billingOrgId" | "bankAccountId" | "clientId" | "documentType">,
    lineItems: LineFields[],
    more: Partial<InvoiceRecord> = {},
  ) => {
    const biller = as(BILLER, at(-daysAgo, "15:10"));
    const invoice = addInvoice(biller, {
      ...fields,
      ...more,
      lineItems,
      issueDate: day(-daysAgo),
      dueDate: day(DAYS_TO_PAY - daysAgo),
      // Those of the last days still wait to be looked over.
      sentAt: daysAgo > 7 ? at(-daysAgo, "15:30") : undefined,
    });
    settle(biller, [invoice], day(-daysAgo));
    return invoice;
  };

  let number = 0;
  for (let daysAgo = DAYS_BACK; daysAgo > 0; daysAgo--) {
    for (const [index, { id: clientId, createdAt }] of clients.entries()) {
      if ((daysAgo + index * 7) % BILLED_EACH_DAYS !== 0) continue;
      const lineItems = createdAt.slice(0, 10) < day(-daysAgo) ? linesFor(clientId, daysAgo) : [];
      if (lineItems.length === 0) continue;
      number += 1;
      const invoice = issue(daysAgo, { ...firm, clientId, documentType: "invoice" }, lineItems);
      // Some pay at once, some late, some half of it, and a few not at all.
      const paidAgo = daysAgo - 4 - (number % 23);
      if (paidAgo < 1 || number % 17 === 0) continue;
      const isHalf = number % 11 === 0;
      received.push([paidAgo, invoice, isHalf ? toPaisa(invoice.totalPayable / 2) : invoice.totalPayable]);
    }
  }

  for (const [index, [description, price]] of ADVICE.entries()) {
    const { id: clientId } = clients[(index * 17 + 3) % clients.length];
    const lineItems = [{ description, hsnSac: "998311", quantity: 1, price, taxRatePercent: 18 }];
    const daysAgo = 95 - index * 18;
    const proforma = issue(daysAgo, { ...advisory, clientId, documentType: "proforma" }, lineItems);
    if (index % 2 === 0) received.push([daysAgo - 3, proforma, toPaisa(proforma.totalPayable / 2)]);
    if (index > 2) continue;
    const convertedFromProformaId = proforma.id;
    issue(daysAgo - 5, { ...advisory, clientId, documentType: "invoice" }, lineItems, {
      convertedFromProformaId,
    });
  }

  received.sort(([one], [other]) => other - one);
  for (const [index, receipt] of received.entries()) receive(receipt, index);

  fillBeside(demo, records.list("invoices"));
  fillTemplates(demo, clients, [...services.values()], firm);
}

/** Who looks after a late bill, and when he asks again. */
function fillBeside({ records, member, day, at }: Demo, invoices: InvoiceRecord[]): void {
  const createdAt = at(-1, "17:00");
  for (const { id: invoiceId, taskIds } of invoices.slice(20, 32)) {
    records.write("invoiceUserLinks", { id: randomUUID(), invoiceId, userId: member(BILLER).id, createdAt });
    const followUp = { id: randomUUID(), invoiceId, dueDate: day(3), completed: false, createdAt };
    records.write("invoiceFollowUps", { ...followUp, note: "Call the accountant" });
    for (const taskId of taskIds.slice(0, 1)) {
      records.write("invoiceTaskLinks", { id: randomUUID(), invoiceId, taskId, createdAt });
    }
  }
}

const RETAINED = ["Bookkeeping", "Payroll Processing", "Internal Audit"];

/** What is paid as a retainer, on the first of each period. */
function fillTemplates(
  { as, at, day }: Demo,
  clients: RecordOf<"clients">[],
  services: ServiceRecord[],
  firm: Pick<InvoiceRecord, "billingOrgId" | "bankAccountId">,
): void {
  const nextRunDate = `${day(31).slice(0, 7)}-01`;
  for (const [index, name] of RETAINED.flatMap((each) => [each, each]).entries()) {
    const service = services.find((each) => each.name === name);
    if (!service) continue;
    as(BILLER, at(-300 + index * 40, "12:30")).add("recurringInvoiceTemplates", {
      ...firm,
      clientId: clients[index * 7].id,
      frequency: service.frequency === "Monthly" ? "monthly" : "quarterly",
      lineItemsTemplate: [lineOf(service)],
      nextRunDate,
      dayOfMonth: 1,
      active: index !== 3,
    });
  }
}
