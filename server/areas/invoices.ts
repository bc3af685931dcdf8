import { advancesOf, giveBack, paidFromAdvances } from "@server/business/advances";
import { checkAccount } from "@server/business/billingOrgs";
import { nextDocumentNumber } from "@server/business/documentNumbers";
import { partiesOf, renewParties } from "@server/business/invoiceParties";
import { invoicePdf } from "@server/business/invoicePdf";
import {
  addInvoice,
  asIssued,
  checkLines,
  describeInvoice,
  invoiceDescriber,
  issue,
  linesWith,
  settle,
  spendAdvances,
  takeBack,
  withOwnTasks,
} from "@server/business/invoices";
import { mailClient } from "@server/business/mailing";
import { inRupees } from "@server/business/rupees";
import { answers } from "@server/door/answers";
import { firmWith } from "@server/door/reach";
import { PartlyRefused, Unclear } from "@server/mail/failures";
import { type Clock, checkDays, checkOrder } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import { checkMadeOf } from "@server/store/madeOf";
import { Refusal, refuseField } from "@server/store/refusal";
import type { InvoiceRecord } from "@server/store/tables/invoices";
import { inTurns } from "@server/store/turns";
import { type Invoice, type invoiceOperations, updateInvoiceInputSchema } from "@/contract/invoices";
import { toPaisa } from "@/contract/rupees";
import { financialYearOf } from "@/rules/calendar/financialYear";

/** The day that lies as far after `day` as the due date after the document's own. Old ones may be due before that. */
function dueAfter(day: string, { issueDate, dueDate }: Pick<Invoice, "issueDate" | "dueDate">): string {
  const distance = Math.max(0, Date.parse(dueDate) - Date.parse(issueDate));
  return new Date(Date.parse(day) + distance).toISOString().slice(0, 10);
}

type Days = Partial<Pick<Invoice, "issueDate" | "dueDate">>;

function needDays({ issueDate, dueDate }: Days, before?: Days): void {
  checkDays({ issueDate, dueDate });
  const message = "A document can't be due before its own date. Correct one of the two.";
  checkOrder(["issueDate", "dueDate"], { issueDate, dueDate }, before, message);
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
  const received = toPaisa(amountPaid - paidFromAdvances(firm, id));
  if (received > totalPayable) {
    refuseField(
      "lineItems",
      `${inRupees(received)} was received for ${documentNumber}, so its total can't be less.`,
    );
  }
  return toPaisa(amountPaid - totalPayable);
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
  issue(firm, document.id, clock);
}

export const invoices = answers<typeof invoiceOperations>({
  "invoices.list": {
    right: "invoices:view",
    run: async ({ firm, clock }, { status, ...where }) => {
      if (!where.clientId) await Promise.all([firm.readAhead("invoices"), firm.readAhead("payments")]);
      const found = firm.list("invoices", where);
      const items = await inTurns(found, invoiceDescriber(firm, found, clock.today()));
      return { items: status ? items.filter((invoice) => invoice.status === status) : items };
    },
  },
  "invoices.get": {
    right: "invoices:view",
    run: ({ firm, clock }, { id }) => {
      const document = firm.need("invoices", id);
      const invoice = describeInvoice(firm, document, clock.today());
      const { seller, client, account } = partiesOf(firm, invoice);
      return { ...invoice, parties: { seller, client, account }, isOut: document.sentAt !== undefined };
    },
  },
  "invoices.create": {
    right: "invoices:create",
    run: ({ firm, clock }, fields) => {
      needDays(fields);
      checkAccount(firm, fields);
      checkLines(firm, fields.lineItems);
      return describeInvoice(firm, addInvoice(firm, fields), clock.today());
    },
  },
  "invoices.update": {
    right: "invoices:edit",
    run: (request, { id, madeOf, status, lineItems, ...changes }) =>
      request.firm.together(() => {
        const { firm, clock } = request;
        const today = clock.today();
        const before = firm.needCovered("invoices", id);
        const shown = describeInvoice(firm, before, today);
        if (shown.status === "converted") {
          throw new Refusal(
            "conflict",
            `${shown.documentNumber} was converted. Change the invoice made from it.`,
          );
        }
        checkMadeOf(updateInvoiceInputSchema, madeOf, shown);
        const bankAccountId =
          changes.bankAccountId === undefined ? shown.bankAccountId : changes.bankAccountId;
        const { clientId = before.clientId } = changes;
        // Another client is billed for the same, but not for his predecessor's tasks.
        const billed = lineItems ?? (clientId === before.clientId ? undefined : before.lineItems);
        const lines = billed && linesWith(withOwnTasks(firm, clientId, billed, before), before.lineItems);
        const after = { ...before, ...changes, ...lines, bankAccountId };
        needDays(changes, before);
        checkAccount(firm, after, before);
        if (lineItems) checkLines(firm, lineItems, before.lineItems);
        checkWhose(before, shown, after);
        const tooMuch = overpaidBy(firm, shown, after);
        const numbered = renumbered(firm, before, after);
        // Whom somebody may bill, he may also correct an invoice to.
        const isOthers =
          clientId !== before.clientId && !firm.isCovered("clients", firm.need("clients", clientId));
        const biller = isOthers ? firmWith(request, "invoices:create") : firm;
        const invoice = biller.edit("invoices", id, { ...changes, ...lines, ...numbered });
        const advances = giveBack(firm, invoice, tooMuch);
        settle(firm, [before, invoice], today);
        // What is out and comes to more is paid from all of them, as when it went out.
        const { sentAt, documentType, totalPayable } = invoice;
        const isRaised = sentAt && documentType === "invoice" && totalPayable > before.totalPayable;
        spendAdvances(firm, isRaised ? advancesOf(firm, invoice) : advances, today);
        if (status === "sent") handOver(firm, invoice, clock);
        // Whoever saves what is out has it say what holds today.
        else renewParties(firm, describeInvoice(firm, invoice, today));
        return describeInvoice(firm, firm.need("invoices", id), today);
      }),
  },
  "invoices.delete": {
    right: "invoices:delete",
    run: ({ firm, clock }, { id }) =>
      firm.together(() => {
        const invoice = firm.need("invoices", id);
        const advances = giveBack(firm, invoice);
        const [receipt] = firm.whole.list("payments", { invoiceIds: id });
        if (receipt) {
          const message = `The receipt ${receipt.documentNumber} settles ${invoice.documentNumber}. Delete that first.`;
          throw new Refusal("conflict", message);
        }
        firm.remove("invoices", id);
        settle(firm, [invoice], clock.today());
        spendAdvances(firm, advances, clock.today());
        return { id };
      }),
  },
  "invoices.convertToInvoice": {
    right: "invoices:create",
    run: ({ firm, clock }, { id }) =>
      firm.together(() => {
        const today = clock.today();
        const proforma = firm.needCovered("invoices", id);
        const { documentType, documentNumber, billingOrgId, clientId, bankAccountId, note, lineItems } =
          proforma;
        if (documentType !== "proforma") {
          throw new Refusal("conflict", `${documentNumber} is an invoice already.`);
        }
        const known = firm.whole.find("invoices", { convertedFromProformaId: id });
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
        settle(firm, [invoice], today);
        return describeInvoice(firm, invoice, today);
      }),
  },
  "invoices.downloadPdf": {
    right: "invoices:view",
    run: ({ firm, clock }, { id, isSaved }) => {
      // A kept reply would leave no trace of the next one that is saved.
      firm.reading.isPassing = true;
      const invoice = firm.need("invoices", id);
      if (!isSaved) return invoicePdf(firm, asIssued(firm, invoice, clock.today()));
      const summary = `downloaded the PDF of ${invoice.documentNumber}`;
      firm.log("invoices", invoice, { happened: "pdfDownloaded", summary });
      return { fileName: "", base64Data: "" };
    },
  },
  "invoices.sendEmail": {
    right: "invoices:create",
    run: async (request, { id, accountId, to, cc, subject, message }) => {
      const { firm, clock } = request;
      const { sentAt, documentNumber, billingOrgId } = firm.needCovered("invoices", id);
      // It is out before the mail leaves: meanwhile nobody gives it to another client, nor its advances to another invoice.
      const issuedAt = sentAt ? undefined : issue(firm, id, clock);
      let missed: unknown;
      try {
        const invoice = describeInvoice(firm, firm.need("invoices", id), clock.today());
        const { fileName, base64Data } = await invoicePdf(firm, invoice);
        const attachment = { fileName, mimeType: "application/pdf", base64Data };
        const mail = { to, cc, subject: subject || documentNumber, text: message ?? "", attachment };
        await mailClient(request, mail, { accountId, billingOrgId });
      } catch (error) {
        // The client has it all the same, once one of his addresses does, and perhaps where nobody knows.
        const isOut = error instanceof PartlyRefused ? !to.every(error.isRefused) : error instanceof Unclear;
        if (!isOut) {
          if (issuedAt) takeBack(firm, id, issuedAt, clock);
          throw error;
        }
        missed = error;
      }
      // From here on, whoever mails it too doesn't take it back.
      issue(firm, id, clock);
      const summary = `mailed ${documentNumber}`;
      firm.log("invoices", firm.need("invoices", id), { happened: "emailed", summary });
      if (missed) throw missed;
      return { sent: true };
    },
  },
});
