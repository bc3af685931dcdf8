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
  updatePartiesAndTasks,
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

/** The day that lies as far after `day` as the due date after the document's own. Old ones may be due before that. */
function dueAfter(day: string, { issueDate, dueDate }: Pick<Invoice, "issueDate" | "dueDate">): string {
  const distance = Math.max(0, Date.parse(dueDate) - Date.parse(issueDate));
  return new Date(Date.parse(day) + distance).toISOString().slice(0, 10);
}

type Days = Partial<Pick<Invoice, "issueDate" | "dueDate">>;

function checkInvoiceDates({ issueDate, dueDate }: Days, before?: Days): void {
  checkDates({ issueDate, dueDate });
  const message = "A document can't be due before its own date. Correct one of the two.";
  checkDateOrder(["issueDate", "dueDate"], { issueDate, dueDate }, before, message);
}

type Place = Pick<Invoice, "billingOrgId" | "issueDate">;
type Whose = Place & Pick<Invoice, "clientId">;

/** Once a document is out, it stays its client's, and in the books where it stands: he knows it by its number. */
function checkWhose({ sentAt }: InvoiceRecord, before: Invoice, after: Whose): void {
  const { status, documentNumber, clientId, billingOrgId, issueDate } = before;
  if (status === "draft") return;
  const stay = (field: keyof Whose, name: string) =>
    refuseField(
      field,
      sentAt
        ? `${documentNumber} is no draft any more: its ${name} stays.`
        : `Money was received for ${documentNumber}. Delete its receipts before you change its ${name}.`,
    );
  if (after.clientId !== clientId) stay("clientId", "client");
  if (after.billingOrgId !== billingOrgId) stay("billingOrgId", "organisation");
  if (financialYearOf(after.issueDate) !== financialYearOf(issueDate)) stay("issueDate", "financial year");
}

/** How much more was paid for a document than it comes to. What somebody applied to it holds its total. */
function overpaidBy(
  firm: Firm,
  { id, amountPaid, documentNumber }: Invoice,
  { totalPayable }: Pick<Invoice, "totalPayable">,
): number {
  if (amountPaid <= totalPayable) return 0;
  const received = roundToPaise(amountPaid - amountPaidFromAdvances(firm, id));
  if (received > totalPayable) {
    refuseField(
      "lineItems",
      `${formatRupees(received)} was received for ${documentNumber}, so its total can't be less.`,
    );
  }
  return roundToPaise(amountPaid - totalPayable);
}

/** A document's number in the organisation and financial year that it comes to. Back where it was, it takes its old one. */
function renumbered(firm: Firm, before: InvoiceRecord, after: Place) {
  const placeOf = ({ billingOrgId, issueDate }: Place) => `${billingOrgId} ${financialYearOf(issueDate)}`;
  if (placeOf(after) === placeOf(before)) return {};
  const numbers = { ...before.numbers, [placeOf(before)]: before.documentNumber };
  const issued = { billingOrgId: after.billingOrgId, kind: before.documentType, day: after.issueDate };
  const documentNumber = numbers[placeOf(after)] ?? nextDocumentNumber(firm, issued);
  return { numbers, documentNumber };
}

/** Issues a draft that somebody gives to the client himself. */
function handOver(firm: Firm, document: InvoiceRecord, clock: Clock): void {
  const summary = `issued ${document.documentNumber}`;
  if (!document.sentAt) firm.log("invoices", document, { happened: "issued", summary });
  issueInvoice(firm, document.id, clock);
}

export const invoices = defineHandlers<typeof invoiceOperations>({
  "invoices.list": {
    right: "invoices:view",
    run: async ({ firm, clock }, { status, ...where }) => {
      if (!where.clientId) await Promise.all([firm.preload("invoices"), firm.preload("payments")]);
      const found = firm.list("invoices", where);
      const items = await mapInSlices(found, createInvoiceDescriber(firm, found, clock.today()));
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
        const shown = describeInvoice(firm, before, today);
        if (shown.status === "converted") {
          throw new Refusal(
            "conflict",
            `${shown.documentNumber} was converted. Change the invoice made from it.`,
          );
        }
        checkEditConflict(updateInvoiceInputSchema, madeOf, shown);
        const bankAccountId =
          changes.bankAccountId === undefined ? shown.bankAccountId : changes.bankAccountId;
        const { clientId = before.clientId } = changes;
        // Another client is billed for the same, but not for his predecessor's tasks.
        const billed = lineItems ?? (clientId === before.clientId ? undefined : before.lineItems);
        const lines =
          billed && buildLineItems(unlinkOtherClientsTasks(firm, clientId, billed, before), before.lineItems);
        const after = { ...before, ...changes, ...lines, bankAccountId };
        checkInvoiceDates(changes, before);
        checkBankAccount(firm, after, before);
        if (lineItems) checkLineItems(firm, lineItems, before.lineItems);
        checkWhose(before, shown, after);
        const tooMuch = overpaidBy(firm, shown, after);
        const numbered = renumbered(firm, before, after);
        // Whom somebody may bill, he may also correct an invoice to.
        const isOthers =
          clientId !== before.clientId && !firm.isEditable("clients", firm.getOrThrow("clients", clientId));
        const biller = isOthers ? limitFirmToRight(request, "invoices:create") : firm;
        const invoice = biller.edit("invoices", id, { ...changes, ...lines, ...numbered });
        const advances = returnToAdvances(firm, invoice, tooMuch);
        updatePartiesAndTasks(firm, [before, invoice], today);
        // What is out and comes to more is paid from all of them, as when it went out.
        const { sentAt, documentType, totalPayable } = invoice;
        const isRaised = sentAt && documentType === "invoice" && totalPayable > before.totalPayable;
        payClientInvoicesFromAdvances(firm, isRaised ? listAdvances(firm, invoice) : advances, today);
        if (status === "sent") handOver(firm, invoice, clock);
        // Whoever saves what is out has it say what holds today.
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
          const message = `The receipt ${receipt.documentNumber} settles ${invoice.documentNumber}. Delete that first.`;
          throw new Refusal("conflict", message);
        }
        firm.remove("invoices", id);
        updatePartiesAndTasks(firm, [invoice], clock.today());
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
          throw new Refusal("conflict", `${documentNumber} is an invoice already.`);
        }
        const known = firm.unrestricted.find("invoices", { convertedFromProformaId: id });
        if (known) {
          throw new Refusal(
            "conflict",
            `${documentNumber} was converted to ${known.documentNumber} already.`,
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
          dueDate: dueAfter(today, proforma),
          convertedFromProformaId: id,
        });
        const summary = `converted the proforma ${documentNumber} to ${invoice.documentNumber}`;
        firm.log("invoices", proforma, { happened: "convertedToInvoice", summary });
        updatePartiesAndTasks(firm, [invoice], today);
        return describeInvoice(firm, invoice, today);
      }),
  },
  "invoices.downloadPdf": {
    right: "invoices:view",
    run: ({ firm, clock }, { id, isSaved }) => {
      // A kept reply would leave no trace of the next one that is saved.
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
      // It is out before the mail leaves: meanwhile nobody gives it to another client, nor its advances to another invoice.
      const issuedAt = sentAt ? undefined : issueInvoice(firm, id, clock);
      let missed: unknown;
      try {
        const invoice = describeInvoice(firm, firm.getOrThrow("invoices", id), clock.today());
        const { fileName, base64Data } = await drawInvoicePdf(firm, invoice);
        const attachment = { fileName, mimeType: "application/pdf", base64Data };
        const mail = { to, cc, subject: subject || documentNumber, text: message ?? "", attachment };
        await sendClientMail(request, mail, { accountId, billingOrgId });
      } catch (error) {
        // The client has it all the same, once one of his addresses does, and perhaps where nobody knows.
        const isOut =
          error instanceof PartialDeliveryError
            ? !to.every(error.isRefused)
            : error instanceof DeliveryUnknownError;
        if (!isOut) {
          if (issuedAt) revertToDraft(firm, id, issuedAt, clock);
          throw error;
        }
        missed = error;
      }
      // An error in here, such as a full disk, doesn't tell the user that the mail wasn't sent.
      store.afterCommit(() => {
        // From here on, whoever mails it too doesn't take it back.
        issueInvoice(firm, id, clock);
        const summary = `mailed ${documentNumber}`;
        firm.log("invoices", firm.getOrThrow("invoices", id), { happened: "emailed", summary });
      });
      if (missed) throw missed;
      return { sent: true };
    },
  },
});
