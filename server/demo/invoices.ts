import { randomUUID } from "node:crypto";
import { nextDocumentNumber } from "@server/business/documentNumbers";
import { storeIssuedParties } from "@server/business/invoiceParties";
import {
  addInvoice,
  buildLineItems,
  describeInvoice,
  describeInvoices,
  issueInvoice,
  type LineItemFields,
  updatePartiesAndTasks,
} from "@server/business/invoices";
import { createNextInvoice } from "@server/business/recurringInvoices";
import type { Clock } from "@server/store/clock";
import type { UnrestrictedFirm } from "@server/store/firm";
import type { InvoiceRecord } from "@server/store/tables/invoices";
import type { ServiceRecord } from "@server/store/tables/services";
import type { TaskRecord } from "@server/store/tables/tasks";
import type { PaymentMethod } from "@/contract/constants/payments";
import { roundToPaise } from "@/contract/rupees";
import { monthFrom } from "@/rules/calendar/months";
import { groupedBy } from "@/rules/groupedBy";
import { clientBusinesses } from "./businesses";
import type { Demo } from "./demoFirm";
import { hasOtherAuditor, RETAINED } from "./enrollments";
import { isWorkingDay, onDay, workingDay } from "./holidays";
import { pricesIn } from "./taskFees";

const BILLER = "Nisha Kulkarni";
const DAYS_TO_PAY = 15;
const DAYS_BACK = 365;
/** How often a client has a bill. */
const BILLED_EACH_DAYS = 91;
/** Bills of the last days still wait to be looked over. */
const DAYS_OF_DRAFT = 7;
/** What became of earlier ones is written down at once: its steps would take more time than all the rest. */
const DAYS_IN_STEPS = 30;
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

type Parties = Pick<InvoiceRecord, "billingOrgId" | "bankAccountId" | "clientId">;

/**
 * A year of bills, day by day, so that their numbers follow each other. All of it bills work that was done, and most was
 * paid.
 */
export function fillInvoices(demo: Demo): void {
  const { context, firmId, records, as, at, day } = demo;
  const [firm, advisory] = ["Iyer Qureshi & Co.", "IQ Advisory Private Limited"].map((name) => {
    const org = records.list("billingOrgs").find(({ legalName }) => legalName === name)!;
    const [account] = records.list("bankAccounts", { billingOrgId: org.id });
    return { billingOrgId: org.id, bankAccountId: account.id };
  });
  const services = new Map(records.list("services").map((service) => [service.id, service]));
  const clients = records.list("clients").filter(({ status }) => status === "Active");
  const priceOf = pricesIn(records);
  const unbilled = groupedBy(
    records
      .list("tasks", { status: "Completed" })
      .toSorted((one, other) => one.updatedAt.localeCompare(other.updatedAt)),
    ({ clientId }) => clientId,
  );

  const plans = new Map<number, ((daysAgo: number) => void)[]>();
  /** Has people do something so many days ago, or on the next day on which they worked. Today they have just come. */
  const plan = (daysAgo: number, run: (daysAgo: number) => void): void => {
    let ago = Math.floor(daysAgo);
    while (ago > 0 && !isWorkingDay(day(-ago))) ago -= 1;
    if (ago > 0) plans.set(ago, [...(plans.get(ago) ?? []), run]);
  };
  const clockAt = (daysAgo: number, time: string): Clock => ({
    ...context.clock,
    now: () => at(-daysAgo, time),
    today: () => day(-daysAgo),
  });

  /** What a client's bill has to say: the work that was done by a day and stands on none yet. */
  const takeDone = (
    clientId: string,
    daysAgo: number,
    isMeant = (_: TaskRecord) => true,
  ): LineItemFields[] => {
    const until = day(-daysAgo);
    const waiting = unbilled.get(clientId) ?? [];
    const done = waiting.filter((task) => task.updatedAt.slice(0, 10) < until && isMeant(task));
    unbilled.set(
      clientId,
      waiting.filter((task) => !done.includes(task)),
    );
    return done.map((task) => ({
      serviceId: task.serviceId,
      taskId: task.id,
      servicePeriodKey: task.periodKey,
      description: task.name,
      hsnSac: services.get(task.serviceId ?? "")?.sacCode,
      quantity: 1,
      price: priceOf(task),
      taxRatePercent: 18,
    }));
  };

  const isInSteps = (daysAgo: number) => daysAgo <= DAYS_IN_STEPS;
  let number = 0;
  const receiptOf = new Map<string, string>();
  const receive = (daysAgo: number, to: Parties, amount: number, invoice?: InvoiceRecord): void => {
    number += 1;
    // Each in a minute of its own: lists go by when something was entered.
    const biller = as(BILLER, at(-daysAgo, `16:${10 + (number % 50)}`));
    const documentNumber = nextDocumentNumber(biller, {
      billingOrgId: to.billingOrgId,
      kind: "receipt",
      day: day(-daysAgo),
    });
    biller.add("payments", {
      ...to,
      amount,
      method: METHODS[number % METHODS.length],
      paymentDate: day(-daysAgo),
      referenceNumber: number % 4 === 1 ? `UPI${4_100_000_000 + number * 7919}` : undefined,
      documentNumber,
      allocations: invoice ? [{ id: randomUUID(), invoiceId: invoice.id, amountApplied: amount }] : [],
      invoiceIds: invoice ? [invoice.id] : [],
    });
    if (!invoice) return;
    receiptOf.set(invoice.id, documentNumber);
    if (isInSteps(daysAgo)) updatePartiesAndTasks(biller, [invoice], day(-daysAgo));
  };
  /** Gives a client his bill. Some pay at once, some late, some half of it, and a few not at all. */
  const handOver = (daysAgo: number, invoice: InvoiceRecord): void => {
    if (isInSteps(daysAgo))
      issueInvoice(as(BILLER, at(-daysAgo, "15:30")), invoice.id, clockAt(daysAgo, "15:30"));
    else records.write("invoices", { ...invoice, sentAt: at(-daysAgo, "15:30") });
    const turn = Number(invoice.documentNumber.slice(-4));
    if (turn % 29 === 0) return;
    const { billingOrgId, bankAccountId, clientId, totalPayable } = invoice;
    plan(daysAgo - 4 - (turn % 23), (ago) => {
      // Advances may have paid a part of it by then.
      const { balance, status } = describeInvoice(
        records,
        records.getOrThrow("invoices", invoice.id),
        day(-ago),
      );
      if (status === "converted") return;
      const amount = turn % 19 === 0 ? roundToPaise(totalPayable / 2) : balance;
      if (amount > 0)
        receive(ago, { billingOrgId, bankAccountId, clientId }, Math.min(amount, balance), invoice);
    });
  };
  const bill = (
    daysAgo: number,
    fields: Parties & Pick<InvoiceRecord, "documentType" | "convertedFromProformaId">,
    lineItems: LineItemFields[],
  ): InvoiceRecord => {
    const invoice = addInvoice(as(BILLER, at(-daysAgo, "15:10")), {
      ...fields,
      lineItems,
      issueDate: day(-daysAgo),
      dueDate: day(DAYS_TO_PAY - daysAgo),
    });
    if (daysAgo > DAYS_OF_DRAFT) handOver(daysAgo, invoice);
    return invoice;
  };

  for (const [index, { id: clientId }] of clients.entries()) {
    for (
      let daysAgo = DAYS_BACK - ((index * 11) % BILLED_EACH_DAYS);
      daysAgo > 0;
      daysAgo -= BILLED_EACH_DAYS
    ) {
      plan(daysAgo, (ago) => {
        const lines = takeDone(clientId, ago, ({ name }) => !name.startsWith(RETAINED));
        if (lines.length > 0) bill(ago, { ...firm, clientId, documentType: "invoice" }, lines);
      });
      // Some pay a part before they are billed.
      if (index % 7 === 3 && daysAgo + 6 < DAYS_IN_STEPS) {
        plan(daysAgo + 6, (ago) => receive(ago, { ...firm, clientId }, 5000 + (index % 4) * 2500));
      }
    }
  }
  const advised = new Set(clientBusinesses.filter(hasOtherAuditor).map(({ name }) => name));
  const companies = clients.filter(({ businessName }) => advised.has(businessName));
  for (const [index, [description, price]] of ADVICE.entries()) {
    const { id: clientId } = companies[(index * 7 + 3) % companies.length];
    const lineItems = [{ description, hsnSac: "998311", quantity: 1, price, taxRatePercent: 18 }];
    plan(95 - index * 18, (ago) => {
      const proforma = bill(ago, { ...advisory, clientId, documentType: "proforma" }, lineItems);
      if (index > 2) return;
      const convertedFromProformaId = proforma.id;
      plan(ago - 5, (later) =>
        bill(later, { ...advisory, clientId, documentType: "invoice", convertedFromProformaId }, lineItems),
      );
    });
  }

  addTemplates(demo, [...services.values()], firm);
  /** The server bills retainers by itself. Whoever looks a bill over names the work that it pays. */
  const billRetainers = (daysAgo: number): void => {
    const date = day(-daysAgo);
    const now = daysAgo > 0 ? () => onDay(date, "00:01") : context.clock.now;
    for (const template of records.list("recurringInvoiceTemplates")) {
      if (template.nextRunDate !== date) continue;
      const draft = createNextInvoice(context.store.firm(firmId, { id: null, now }), template, date);
      const lines = takeDone(template.clientId, daysAgo, ({ name }) => name.startsWith(RETAINED));
      const named = lines.length > 0 ? buildLineItems(lines, draft.lineItems) : {};
      const invoice = records.write("invoices", { ...draft, ...named });
      plan(daysAgo - 1, (ago) => handOver(ago, invoice));
    }
  };

  for (let daysAgo = DAYS_BACK; daysAgo >= 0; daysAgo--) {
    billRetainers(daysAgo);
    for (const run of plans.get(daysAgo) ?? []) run(daysAgo);
    if (daysAgo === DAYS_IN_STEPS + 1) settleAll(records, receiptOf, day(-daysAgo));
  }
  fillBeside(demo);
}

/** Marks the work of months long past as billed and paid, without the steps between. */
function settleAll(records: UnrestrictedFirm, receiptOf: ReadonlyMap<string, string>, today: string): void {
  const documents = describeInvoices(records, records.list("invoices"), today);
  for (const { id, documentNumber, documentType, lineItems, status } of documents) {
    if (documentType === "proforma" || status === "draft") continue;
    const isPaid = status === "paid";
    for (const { id: invoiceLineItemId, taskId = "" } of lineItems) {
      const task = records.get("tasks", taskId);
      if (!task) continue;
      records.write("tasks", {
        ...task,
        invoiceLineItemId,
        billingStatus: "Billed",
        billingNo: documentNumber,
        paymentStatus: isPaid ? "Paid" : "Not Paid",
        paymentNo: isPaid ? receiptOf.get(id) : undefined,
      });
    }
  }
  storeIssuedParties(records, documents);
}

/** Who looks after late bills, and when he asks again. */
function fillBeside({ records, member, day, at }: Demo): void {
  const createdAt = at(-1, "17:00");
  const documents = describeInvoices(records, records.list("invoices"), day(0));
  for (const { id: invoiceId, lineItems } of documents.filter(({ status }) => status === "overdue")) {
    records.write("invoiceUserLinks", { id: randomUUID(), invoiceId, userId: member(BILLER).id, createdAt });
    const followUp = {
      id: randomUUID(),
      invoiceId,
      dueDate: workingDay(day(3)),
      completed: false,
      createdAt,
    };
    records.write("invoiceFollowUps", { ...followUp, note: "Call the accountant" });
    const taskId = lineItems[0].taskId;
    if (taskId) records.write("invoiceTaskLinks", { id: randomUUID(), invoiceId, taskId, createdAt });
  }
}

/** Retainers are billed on the first of each month, for the work of the last one. */
function addTemplates(
  { records, as }: Demo,
  services: ServiceRecord[],
  firm: Omit<Parties, "clientId">,
): void {
  const service = services.find(({ name }) => name === RETAINED);
  if (!service) return;
  const { id: serviceId, name: description, sacCode: hsnSac, fee: price = 0, taxRatePercent } = service;
  for (const { clientId, activeFrom = "" } of records.list("clientServiceEnrollments", { serviceId })) {
    as(BILLER, records.getOrThrow("clients", clientId).createdAt).add("recurringInvoiceTemplates", {
      ...firm,
      clientId,
      frequency: "monthly",
      lineItemsTemplate: [{ serviceId, description, hsnSac, quantity: 1, price, taxRatePercent }],
      nextRunDate: `${monthFrom(activeFrom, 1)}-01`,
      dayOfMonth: 1,
      active: true,
    });
  }
}
