import { defineHandlers } from "@server/api/defineHandlers";
import { limitFirmToRight } from "@server/api/recordAccess";
import { amountPaidFromAdvances, listAdvances, returnToAdvances } from "@server/business/advances";
import { checkBankAccount } from "@server/business/billingOrgs";
import { nextDocumentNumber } from "@server/business/documentNumbers";
import { partiesOnDocument, replaceStoredInvoiceParties } from "@server/business/invoiceParties";
import { drawInvoicePdf } from "@server/business/invoicePdf";
import {
  addInvoice,
  buildLineItems,
  checkLineItems,
  createInvoiceDescriber,
  describeInvoice,
  issueInvoice,
  payClientInvoicesFromAdvances,
  previewIssuedInvoice,
  revertToDraft,
  unlinkOtherClientsTasks,
  updateStoredPartiesAndTaskBilling,
} from "@server/business/invoices";
import { sendClientMail } from "@server/business/mailing";
import { formatRupees } from "@server/business/rupees";
import { DeliveryUnknownError, PartialDeliveryError } from "@server/mail/mailErrors";
import { type Clock, checkDateOrder, checkDates } from "@server/store/clock";
import { checkEditConflict } from "@server/store/editConflicts";
import type { Firm } from "@server/store/firm";
import { mapInSlices } from "@server/store/mapInSlices";
import { Refusal, refuseField } from "@server/store/refusal";
import type { InvoiceRecord } from "@server/store/tables/invoices";
import { type Invoice, type invoiceOperations, updateInvoiceInputSchema } from "@/contract/invoices";
import { roundToPaise } from "@/contract/rupees";
import { financialYearOf } from "@/rules/calendar/financialYear";

/**
 * Returns the due date for a copy of the document with a new issue date. The time until it is due stays the same. Old
 * documents may be due before their issue date, and their copies are due immediately.
 */
function shiftDueDate(
  newIssueDate: string,
  { issueDate, dueDate }: Pick<Invoice, "issueDate" | "dueDate">,
): string {
  const paymentPeriodMs = Math.max(0, Date.parse(dueDate) - Date.parse(issueDate));
  return new Date(Date.parse(newIssueDate) + paymentPeriodMs).toISOString().slice(0, 10);
}

type InvoiceDates = Partial<Pick<Invoice, "issueDate" | "dueDate">>;

function checkInvoiceDates({ issueDate, dueDate }: InvoiceDates, before?: InvoiceDates): void {
  checkDates({ issueDate, dueDate });
  const message = "The due date can't be before the date of the document. Correct one of them.";
  checkDateOrder(["issueDate", "dueDate"], { issueDate, dueDate }, before, message);
}

type NumberingFields = Pick<Invoice, "billingOrgId" | "issueDate">;
type FixedFields = NumberingFields & Pick<Invoice, "clientId">;

/**
 * Refuses to change the client, the billing organisation or the financial year of an issued document, because the
 * client knows it by its number.
 */
function checkFixedFields({ sentAt }: InvoiceRecord, before: Invoice, after: FixedFields): void {
  const { status, documentNumber, clientId, billingOrgId, issueDate } = before;
  if (status === "draft") return;
  const refuseChange = (field: keyof FixedFields, name: string) =>
    refuseField(
      field,
      sentAt
        ? `${documentNumber} isn't a draft any more, so its ${name} can't be changed.`
        : `Money was received for ${documentNumber}. Delete its receipts before you change its ${name}.`,
    );
  if (after.clientId !== clientId) refuseChange("clientId", "client");
  if (after.billingOrgId !== billingOrgId) refuseChange("billingOrgId", "organisation");
  if (financialYearOf(after.issueDate) !== financialYearOf(issueDate))
    refuseChange("issueDate", "financial year");
}

/**
 * Returns how much of the advances that paid a document must be given back because its total is reduced. Refuses a
 * total below the payments that users have allocated to the document.
 */
function advanceAmountToReturn(
  firm: Firm,
  { id, amountPaid, documentNumber }: Invoice,
  { totalPayable }: Pick<Invoice, "totalPayable">,
): number {
  if (amountPaid <= totalPayable) return 0;
  const receivedAmount = roundToPaise(amountPaid - amountPaidFromAdvances(firm, id));
  if (receivedAmount > totalPayable) {
    refuseField(
      "lineItems",
      `${formatRupees(receivedAmount)} was received for ${documentNumber}, so its total can't be less.`,
    );
  }
  return roundToPaise(amountPaid - totalPayable);
}

/**
 * Documents are numbered for each billing organisation and financial year. Returns a new number if one of the two has
 * changed. If the document had a number there before, it gets that number again.
 */
function assignNumberIfSeriesChanged(firm: Firm, before: InvoiceRecord, after: NumberingFields) {
  const seriesKey = ({ billingOrgId, issueDate }: NumberingFields) =>
    `${billingOrgId} ${financialYearOf(issueDate)}`;
  if (seriesKey(after) === seriesKey(before)) return {};
  const numbers = { ...before.numbers, [seriesKey(before)]: before.documentNumber };
  const numberRequest = { billingOrgId: after.billingOrgId, kind: before.documentType, day: after.issueDate };
  const documentNumber = numbers[seriesKey(after)] ?? nextDocumentNumber(firm, numberRequest);
  return { numbers, documentNumber };
}

/** For documents that the user sends to the client without Kavlo. */
function markAsSent(firm: Firm, document: InvoiceRecord, clock: Clock): void {
  const summary = `issued ${document.documentNumber}`;
  if (!document.sentAt) firm.log("invoices", document, { happened: "issued", summary });
  issueInvoice(firm, document.id, clock);
}

export const invoices = defineHandlers<typeof invoiceOperations>({
  "invoices.list": {
    right: "invoices:view",
    run: async ({ firm, clock }, { status, ...filter }) => {
      if (!filter.clientId) await Promise.all([firm.preload("invoices"), firm.preload("payments")]);
      const documents = firm.list("invoices", filter);
      const items = await mapInSlices(documents, createInvoiceDescriber(firm, documents, clock.today()));
      return { items: status ? items.filter((invoice) => invoice.status === status) : items };
    },
  },
  "invoices.get": {
    right: "invoices:view",
    run: ({ firm, clock }, { id }) => {
      const document = firm.getOrThrow("invoices", id);
      const invoice = describeInvoice(firm, document, clock.today());
      const { seller, client, account } = partiesOnDocument(firm, invoice);
      return { ...invoice, parties: { seller, client, account }, isOut: document.sentAt !== undefined };
    },
  },
  "invoices.create": {
    right: "invoices:create",
    run: ({ firm, clock }, fields) => {
      checkInvoiceDates(fields);
      checkBankAccount(firm, fields);
      checkLineItems(firm, fields.lineItems);
      return describeInvoice(firm, addInvoice(firm, fields), clock.today());
    },
  },
  "invoices.update": {
    right: "invoices:edit",
    run: (request, { id, madeOf, status, lineItems, ...changes }) =>
      request.firm.runInTransaction(() => {
        const { firm, clock } = request;
        const today = clock.today();
        const before = firm.getEditableOrThrow("invoices", id);
        const invoiceBefore = describeInvoice(firm, before, today);
        if (invoiceBefore.status === "converted") {
          throw new Refusal(
            "conflict",
            `${invoiceBefore.documentNumber} was converted to an invoice. Change that invoice instead.`,
          );
        }
        checkEditConflict(updateInvoiceInputSchema, madeOf, invoiceBefore);
        const bankAccountId =
          changes.bankAccountId === undefined ? invoiceBefore.bankAccountId : changes.bankAccountId;
        const { clientId = before.clientId } = changes;
        // If only the client changes, the lines stay, but without the tasks of the previous client.
        const linesToBuild = lineItems ?? (clientId === before.clientId ? undefined : before.lineItems);
        const lines =
          linesToBuild &&
          buildLineItems(unlinkOtherClientsTasks(firm, clientId, linesToBuild, before), before.lineItems);
        const after = { ...before, ...changes, ...lines, bankAccountId };
        checkInvoiceDates(changes, before);
        checkBankAccount(firm, after, before);
        if (lineItems) checkLineItems(firm, lineItems, before.lineItems);
        checkFixedFields(before, invoiceBefore, after);
        const amountToReturn = advanceAmountToReturn(firm, invoiceBefore, after);
        const numberChanges = assignNumberIfSeriesChanged(firm, before, after);
        // Users can change an invoice to any client for whom they can create invoices.
        const isUneditableClient =
          clientId !== before.clientId && !firm.isEditable("clients", firm.getOrThrow("clients", clientId));
        const firmToEdit = isUneditableClient ? limitFirmToRight(request, "invoices:create") : firm;
        const invoice = firmToEdit.edit("invoices", id, { ...changes, ...lines, ...numberChanges });
        const advances = returnToAdvances(firm, invoice, amountToReturn);
        updateStoredPartiesAndTaskBilling(firm, [before, invoice], today);
        // If the total of an issued invoice increases, all advances pay it, as they did when it was issued.
        const { sentAt, documentType, totalPayable } = invoice;
        const hasHigherTotal = sentAt && documentType === "invoice" && totalPayable > before.totalPayable;
        payClientInvoicesFromAdvances(firm, hasHigherTotal ? listAdvances(firm, invoice) : advances, today);
        if (status === "sent") markAsSent(firm, invoice, clock);
        // Saving an issued document replaces its stored names and addresses with the current ones.
        else replaceStoredInvoiceParties(firm, describeInvoice(firm, invoice, today));
        return describeInvoice(firm, firm.getOrThrow("invoices", id), today);
      }),
  },
  "invoices.delete": {
    right: "invoices:delete",
    run: ({ firm, clock }, { id }) =>
      firm.runInTransaction(() => {
        const invoice = firm.getOrThrow("invoices", id);
        const advances = returnToAdvances(firm, invoice);
        const [receipt] = firm.unrestricted.list("payments", { invoiceIds: id });
        if (receipt) {
          const message = `${invoice.documentNumber} can't be deleted, because it was paid with the receipt ${receipt.documentNumber}. Delete the receipt first.`;
          throw new Refusal("conflict", message);
        }
        firm.remove("invoices", id);
        updateStoredPartiesAndTaskBilling(firm, [invoice], clock.today());
        payClientInvoicesFromAdvances(firm, advances, clock.today());
        return { id };
      }),
  },
  "invoices.convertToInvoice": {
    right: "invoices:create",
    run: ({ firm, clock }, { id }) =>
      firm.runInTransaction(() => {
        const today = clock.today();
        const proforma = firm.getEditableOrThrow("invoices", id);
        const { documentType, documentNumber, billingOrgId, clientId, bankAccountId, note, lineItems } =
          proforma;
        if (documentType !== "proforma") {
          throw new Refusal("conflict", `${documentNumber} is already an invoice.`);
        }
        const existingInvoice = firm.unrestricted.find("invoices", { convertedFromProformaId: id });
        if (existingInvoice) {
          throw new Refusal(
            "conflict",
            `${documentNumber} was already converted to ${existingInvoice.documentNumber}.`,
          );
        }
        const invoice = addInvoice(firm, {
          documentType: "invoice",
          billingOrgId,
          clientId,
          bankAccountId,
          note,
          lineItems,
          issueDate: today,
          dueDate: shiftDueDate(today, proforma),
          convertedFromProformaId: id,
        });
        const summary = `converted the proforma ${documentNumber} to ${invoice.documentNumber}`;
        firm.log("invoices", proforma, { happened: "convertedToInvoice", summary });
        updateStoredPartiesAndTaskBilling(firm, [invoice], today);
        return describeInvoice(firm, invoice, today);
      }),
  },
  "invoices.downloadPdf": {
    right: "invoices:view",
    run: ({ firm, clock }, { id, isSaved }) => {
      // A cached answer would keep the next download out of the audit log.
      firm.dependencies.isUncacheable = true;
      const invoice = firm.getOrThrow("invoices", id);
      if (!isSaved) return drawInvoicePdf(firm, previewIssuedInvoice(firm, invoice, clock.today()));
      const summary = `downloaded the PDF of ${invoice.documentNumber}`;
      firm.log("invoices", invoice, { happened: "pdfDownloaded", summary });
      return { fileName: "", base64Data: "" };
    },
  },
  "invoices.sendEmail": {
    right: "invoices:create",
    run: async (request, { id, accountId, to, cc, subject, message }) => {
      const { firm, store, clock } = request;
      const { sentAt, documentNumber, billingOrgId } = firm.getEditableOrThrow("invoices", id);
      // Issue the document before the mail is sent. Otherwise another user could change its client in the meantime, or
      // use its advances for another invoice.
      const issuedAt = sentAt ? undefined : issueInvoice(firm, id, clock);
      let deliveryError: unknown;
      try {
        const invoice = describeInvoice(firm, firm.getOrThrow("invoices", id), clock.today());
        const { fileName, base64Data } = await drawInvoicePdf(firm, invoice);
        const attachment = { fileName, mimeType: "application/pdf", base64Data };
        const mail = { to, cc, subject: subject || documentNumber, text: message ?? "", attachment };
        await sendClientMail(request, mail, { accountId, billingOrgId });
      } catch (error) {
        // The document stays issued if one of the client's addresses received the mail, or may have received it.
        const mayHaveArrived =
          error instanceof PartialDeliveryError
            ? !to.every(error.isRefused)
            : error instanceof DeliveryUnknownError;
        if (!mayHaveArrived) {
          if (issuedAt) revertToDraft(firm, id, issuedAt, clock);
          throw error;
        }
        deliveryError = error;
      }
      // The mail was sent, so an error from now on, such as a full disk, is only printed. Otherwise the user might send
      // it again.
      store.afterCommit(() => {
        // Updates `sentAt`. Otherwise the document would become a draft again if another user has sent it at the same
        // time and that mail fails.
        issueInvoice(firm, id, clock);
        const summary = `mailed ${documentNumber}`;
        firm.log("invoices", firm.getOrThrow("invoices", id), { happened: "emailed", summary });
      });
      if (deliveryError) throw deliveryError;
      return { sent: true };
    },
  },
});
