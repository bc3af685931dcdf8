import { randomUUID } from "node:crypto";
import { nextDocumentNumber } from "@server/business/documentNumbers";
import { storePartiesOfIssuedInvoices } from "@server/business/invoiceParties";
import {
  addInvoice,
  buildLineItems,
  describeInvoice,
  describeInvoices,
  issueInvoice,
  type LineItemFields,
  updateStoredPartiesAndTaskBilling,
} from "@server/business/invoices";
import { createNextInvoice } from "@server/business/recurringInvoices";
import type { Clock } from "@server/store/clock";
import type { UnrestrictedFirm } from "@server/store/firm";
import type { InvoiceRecord } from "@server/store/tables/invoices";
import type { ServiceRecord } from "@server/store/tables/services";
import type { TaskRecord } from "@server/store/tables/tasks";
import type { PaymentMethod } from "@/contract/constants/payments";
import { roundToPaise } from "@/contract/rupees";
import { shiftMonth } from "@/rules/calendar/months";
import { groupBy } from "@/rules/groupBy";
import { clientBusinesses } from "./businesses";
import type { DemoFirm } from "./demoFirm";
import { isAuditedByOtherFirm, RETAINER_SERVICE } from "./enrollments";
import { isWorkingDay, timestampOnDay, toWorkingDay } from "./holidays";
import { createFeeLookup } from "./taskFees";

const BILLING_MANAGER = "Nisha Kulkarni";
const DAYS_TO_PAY = 15;
const INVOICE_HISTORY_DAYS = 365;
/** Each client gets an invoice once in this time. */
const BILLING_INTERVAL_DAYS = 91;
/** Newer invoices are drafts that haven't been sent yet. */
const DRAFT_DAYS = 7;
/**
 * Older invoices are stored directly in their final state. Creating them step by step, as users do, would take most of
 * the time in which the demo firm is created.
 */
const DETAILED_HISTORY_DAYS = 30;
const PAYMENT_METHODS: PaymentMethod[] = ["Bank Transfer", "UPI", "Bank Transfer", "Cheque"];
/** Billed separately, with a proforma invoice first. */
const ADVISORY_WORK = [
  ["Valuation for the new investors", 45_000],
  ["Transfer pricing study", 80_000],
  ["Due diligence of a supplier", 60_000],
  ["Restructuring of the family's holdings", 35_000],
  ["Setting up of a branch abroad", 52_500],
  ["Training in the new accounts", 18_000],
] as const;

type InvoiceParties = Pick<InvoiceRecord, "billingOrgId" | "bankAccountId" | "clientId">;

/**
 * Creates the invoices of a year for completed tasks, and payments for most of them. This happens day by day, so that
 * the invoice numbers are in order.
 */
export function fillInvoices(demo: DemoFirm): void {
  const { context, firmId, records, recordsAs, timestampAt, dayFromToday } = demo;
  const [mainParties, advisoryParties] = ["Iyer Qureshi & Co.", "IQ Advisory Private Limited"].map((name) => {
    const org = records.list("billingOrgs").find(({ legalName }) => legalName === name)!;
    const [account] = records.list("bankAccounts", { billingOrgId: org.id });
    return { billingOrgId: org.id, bankAccountId: account.id };
  });
  const services = new Map(records.list("services").map((service) => [service.id, service]));
  const clients = records.list("clients").filter(({ status }) => status === "Active");
  const getFee = createFeeLookup(records);
  const unbilledTasks = groupBy(
    records
      .list("tasks", { status: "Completed" })
      .toSorted((one, other) => one.updatedAt.localeCompare(other.updatedAt)),
    ({ clientId }) => clientId,
  );

  const actionsByDay = new Map<number, ((daysAgo: number) => void)[]>();
  /**
   * Plans an action for a past day, or for the next working day after it. Without a working day before today, the
   * action never runs.
   */
  const schedule = (daysAgo: number, action: (daysAgo: number) => void): void => {
    let actualDaysAgo = Math.floor(daysAgo);
    while (actualDaysAgo > 0 && !isWorkingDay(dayFromToday(-actualDaysAgo))) actualDaysAgo -= 1;
    if (actualDaysAgo > 0)
      actionsByDay.set(actualDaysAgo, [...(actionsByDay.get(actualDaysAgo) ?? []), action]);
  };
  const clockAt = (daysAgo: number, time: string): Clock => ({
    ...context.clock,
    now: () => timestampAt(-daysAgo, time),
    today: () => dayFromToday(-daysAgo),
  });

  /** Returns line items for the client's completed tasks that aren't on an invoice yet. */
  const takeLineItems = (
    clientId: string,
    daysAgo: number,
    matches = (_: TaskRecord) => true,
  ): LineItemFields[] => {
    const billingDay = dayFromToday(-daysAgo);
    const clientTasks = unbilledTasks.get(clientId) ?? [];
    const billedTasks = clientTasks.filter(
      (task) => task.updatedAt.slice(0, 10) < billingDay && matches(task),
    );
    unbilledTasks.set(
      clientId,
      clientTasks.filter((task) => !billedTasks.includes(task)),
    );
    return billedTasks.map((task) => ({
      serviceId: task.serviceId,
      taskId: task.id,
      servicePeriodKey: task.periodKey,
      description: task.name,
      hsnSac: services.get(task.serviceId ?? "")?.sacCode,
      quantity: 1,
      price: getFee(task),
      taxRatePercent: 18,
    }));
  };

  const isDetailed = (daysAgo: number) => daysAgo <= DETAILED_HISTORY_DAYS;
  let paymentNumber = 0;
  const receiptNumbers = new Map<string, string>();
  const addPayment = (
    daysAgo: number,
    parties: InvoiceParties,
    amount: number,
    invoice?: InvoiceRecord,
  ): void => {
    paymentNumber += 1;
    // Payments need different timestamps, because lists are sorted by them.
    const billerRecords = recordsAs(
      BILLING_MANAGER,
      timestampAt(-daysAgo, `16:${10 + (paymentNumber % 50)}`),
    );
    const documentNumber = nextDocumentNumber(billerRecords, {
      billingOrgId: parties.billingOrgId,
      kind: "receipt",
      day: dayFromToday(-daysAgo),
    });
    billerRecords.add("payments", {
      ...parties,
      amount,
      method: PAYMENT_METHODS[paymentNumber % PAYMENT_METHODS.length],
      paymentDate: dayFromToday(-daysAgo),
      referenceNumber: paymentNumber % 4 === 1 ? `UPI${4_100_000_000 + paymentNumber * 7919}` : undefined,
      documentNumber,
      allocations: invoice ? [{ id: randomUUID(), invoiceId: invoice.id, amountApplied: amount }] : [],
      invoiceIds: invoice ? [invoice.id] : [],
    });
    if (!invoice) return;
    receiptNumbers.set(invoice.id, documentNumber);
    if (isDetailed(daysAgo))
      updateStoredPartiesAndTaskBilling(billerRecords, [invoice], dayFromToday(-daysAgo));
  };
  /** Also plans the payment. Some clients pay late, some pay only half, and a few don't pay. */
  const sendInvoice = (daysAgo: number, invoice: InvoiceRecord): void => {
    if (isDetailed(daysAgo))
      issueInvoice(
        recordsAs(BILLING_MANAGER, timestampAt(-daysAgo, "15:30")),
        invoice.id,
        clockAt(daysAgo, "15:30"),
      );
    else records.write("invoices", { ...invoice, sentAt: timestampAt(-daysAgo, "15:30") });
    const invoiceNumber = Number(invoice.documentNumber.slice(-4));
    if (invoiceNumber % 29 === 0) return;
    const { billingOrgId, bankAccountId, clientId, totalPayable } = invoice;
    schedule(daysAgo - 4 - (invoiceNumber % 23), (ago) => {
      // An advance may already have paid a part.
      const { balance, status } = describeInvoice(
        records,
        records.getOrThrow("invoices", invoice.id),
        dayFromToday(-ago),
      );
      if (status === "converted") return;
      const amount = invoiceNumber % 19 === 0 ? roundToPaise(totalPayable / 2) : balance;
      if (amount > 0)
        addPayment(ago, { billingOrgId, bankAccountId, clientId }, Math.min(amount, balance), invoice);
    });
  };
  const createInvoice = (
    daysAgo: number,
    fields: InvoiceParties & Pick<InvoiceRecord, "documentType" | "convertedFromProformaId">,
    lineItems: LineItemFields[],
  ): InvoiceRecord => {
    const invoice = addInvoice(recordsAs(BILLING_MANAGER, timestampAt(-daysAgo, "15:10")), {
      ...fields,
      lineItems,
      issueDate: dayFromToday(-daysAgo),
      dueDate: dayFromToday(DAYS_TO_PAY - daysAgo),
    });
    if (daysAgo > DRAFT_DAYS) sendInvoice(daysAgo, invoice);
    return invoice;
  };

  for (const [index, { id: clientId }] of clients.entries()) {
    for (
      let daysAgo = INVOICE_HISTORY_DAYS - ((index * 11) % BILLING_INTERVAL_DAYS);
      daysAgo > 0;
      daysAgo -= BILLING_INTERVAL_DAYS
    ) {
      schedule(daysAgo, (ago) => {
        const lineItems = takeLineItems(clientId, ago, ({ name }) => !name.startsWith(RETAINER_SERVICE));
        if (lineItems.length > 0)
          createInvoice(ago, { ...mainParties, clientId, documentType: "invoice" }, lineItems);
      });
      // Some clients make an advance payment before the invoice.
      if (index % 7 === 3 && daysAgo + 6 < DETAILED_HISTORY_DAYS) {
        schedule(daysAgo + 6, (ago) =>
          addPayment(ago, { ...mainParties, clientId }, 5000 + (index % 4) * 2500),
        );
      }
    }
  }
  const advisoryClientNames = new Set(clientBusinesses.filter(isAuditedByOtherFirm).map(({ name }) => name));
  const advisoryClients = clients.filter(({ businessName }) => advisoryClientNames.has(businessName));
  for (const [index, [description, price]] of ADVISORY_WORK.entries()) {
    const { id: clientId } = advisoryClients[(index * 7 + 3) % advisoryClients.length];
    const lineItems = [{ description, hsnSac: "998311", quantity: 1, price, taxRatePercent: 18 }];
    schedule(95 - index * 18, (ago) => {
      const proforma = createInvoice(
        ago,
        { ...advisoryParties, clientId, documentType: "proforma" },
        lineItems,
      );
      if (index > 2) return;
      const convertedFromProformaId = proforma.id;
      schedule(ago - 5, (later) =>
        createInvoice(
          later,
          { ...advisoryParties, clientId, documentType: "invoice", convertedFromProformaId },
          lineItems,
        ),
      );
    });
  }

  addRetainerTemplates(demo, [...services.values()], mainParties);
  /**
   * Creates the retainer invoices of a day like the server's daily job. Their line items are then replaced by the
   * completed tasks, as a staff member would do.
   */
  const billRetainers = (daysAgo: number): void => {
    const date = dayFromToday(-daysAgo);
    const now = daysAgo > 0 ? () => timestampOnDay(date, "00:01") : context.clock.now;
    for (const template of records.list("recurringInvoiceTemplates")) {
      if (template.nextRunDate !== date) continue;
      const draft = createNextInvoice(context.store.firm(firmId, { id: null, now }), template, date);
      const workLineItems = takeLineItems(template.clientId, daysAgo, ({ name }) =>
        name.startsWith(RETAINER_SERVICE),
      );
      const workFields = workLineItems.length > 0 ? buildLineItems(workLineItems, draft.lineItems) : {};
      const invoice = records.write("invoices", { ...draft, ...workFields });
      schedule(daysAgo - 1, (ago) => sendInvoice(ago, invoice));
    }
  };

  for (let daysAgo = INVOICE_HISTORY_DAYS; daysAgo >= 0; daysAgo--) {
    billRetainers(daysAgo);
    for (const action of actionsByDay.get(daysAgo) ?? []) action(daysAgo);
    if (daysAgo === DETAILED_HISTORY_DAYS + 1)
      markOldTasksAsBilled(records, receiptNumbers, dayFromToday(-daysAgo));
  }
  addFollowUps(demo);
}

/** Marks the tasks on all existing invoices as billed, and those on paid invoices also as paid. */
function markOldTasksAsBilled(
  records: UnrestrictedFirm,
  receiptNumbers: ReadonlyMap<string, string>,
  today: string,
): void {
  const invoices = describeInvoices(records, records.list("invoices"), today);
  for (const { id, documentNumber, documentType, lineItems, status } of invoices) {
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
        paymentNo: isPaid ? receiptNumbers.get(id) : undefined,
      });
    }
  }
  storePartiesOfIssuedInvoices(records, invoices);
}

/** For each overdue invoice, adds a follow-up, and links a staff member and a task. */
function addFollowUps({ records, getStaffMember, dayFromToday, timestampAt }: DemoFirm): void {
  const createdAt = timestampAt(-1, "17:00");
  const invoices = describeInvoices(records, records.list("invoices"), dayFromToday(0));
  for (const { id: invoiceId, lineItems } of invoices.filter(({ status }) => status === "overdue")) {
    records.write("invoiceUserLinks", {
      id: randomUUID(),
      invoiceId,
      userId: getStaffMember(BILLING_MANAGER).id,
      createdAt,
    });
    const followUp = {
      id: randomUUID(),
      invoiceId,
      dueDate: toWorkingDay(dayFromToday(3)),
      completed: false,
      createdAt,
    };
    records.write("invoiceFollowUps", { ...followUp, note: "Call the accountant" });
    const taskId = lineItems[0].taskId;
    if (taskId) records.write("invoiceTaskLinks", { id: randomUUID(), invoiceId, taskId, createdAt });
  }
}

/** Retainers are billed on the first day of each month, for the month before. */
function addRetainerTemplates(
  { records, recordsAs }: DemoFirm,
  services: ServiceRecord[],
  parties: Omit<InvoiceParties, "clientId">,
): void {
  const service = services.find(({ name }) => name === RETAINER_SERVICE);
  if (!service) return;
  const { id: serviceId, name: description, sacCode: hsnSac, fee: price = 0, taxRatePercent } = service;
  for (const { clientId, activeFrom = "" } of records.list("clientServiceEnrollments", { serviceId })) {
    recordsAs(BILLING_MANAGER, records.getOrThrow("clients", clientId).createdAt).add(
      "recurringInvoiceTemplates",
      {
        ...parties,
        clientId,
        frequency: "monthly",
        lineItemsTemplate: [{ serviceId, description, hsnSac, quantity: 1, price, taxRatePercent }],
        nextRunDate: `${shiftMonth(activeFrom, 1)}-01`,
        dayOfMonth: 1,
        active: true,
      },
    );
  }
}
