import { checkAccount } from "@server/business/billingOrgs";
import { nextDocumentNumber } from "@server/business/documentNumbers";
import { invoicePdf } from "@server/business/invoicePdf";
import {
  addInvoice,
  checkLines,
  describeInvoice,
  invoiceDescriber,
  linesWith,
  markTasks,
} from "@server/business/invoices";
import { mailClient } from "@server/business/mailing";
import { inRupees } from "@server/business/rupees";
import { answers } from "@server/door/answers";
import { checkDays } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import { Refusal, refuseField } from "@server/store/refusal";
import { inTurns } from "@server/store/turns";
import type { Invoice, invoiceOperations } from "@/contract/invoices";
import { financialYearOf } from "@/rules/calendar/financialYear";

/** The day that lies as far after `day` as `due` lies after `issued`. */
function dueAfter(day: string, { issueDate, dueDate }: Pick<Invoice, "issueDate" | "dueDate">): string {
  const distance = Date.parse(dueDate) - Date.parse(issueDate);
  return new Date(Date.parse(day) + distance).toISOString().slice(0, 10);
}

const needDays = ({ issueDate, dueDate }: { issueDate?: string; dueDate?: string }) =>
  checkDays({ issueDate, dueDate });

/** Once a client has paid for a document, it stays his, and its organisation's. */
function checkPaid(
  before: Invoice,
  after: Pick<Invoice, "clientId" | "billingOrgId" | "totalPayable">,
): void {
  const { amountPaid, documentNumber } = before;
  if (amountPaid === 0) return;
  if (after.clientId !== before.clientId || after.billingOrgId !== before.billingOrgId) {
    const field = after.clientId === before.clientId ? "billingOrgId" : "clientId";
    refuseField(
      field,
      `Money was received for ${documentNumber}. Delete its receipts before you change whose it is.`,
    );
  }
  if (after.totalPayable < amountPaid) {
    refuseField(
      "lineItems",
      `${inRupees(amountPaid)} was received for ${documentNumber}, so its total can't be less.`,
    );
  }
}

/**
 * The number that a document takes when it comes to another organisation or financial year. Only a draft may: the client
 * knows any other by the number that it has.
 */
function renumbered(
  firm: Firm,
  before: Invoice,
  { billingOrgId, issueDate, documentType }: Pick<Invoice, "billingOrgId" | "issueDate" | "documentType">,
): string | undefined {
  const isOthers = billingOrgId !== before.billingOrgId;
  if (!isOthers && financialYearOf(issueDate) === financialYearOf(before.issueDate)) return undefined;
  if (before.status !== "draft") {
    const [field, kept] = isOthers ? ["billingOrgId", "organisation"] : ["issueDate", "financial year"];
    refuseField(field, `${before.documentNumber} is no draft any more: its number and its ${kept} stay.`);
  }
  return nextDocumentNumber(firm, { billingOrgId, kind: documentType, day: issueDate });
}

function needInvoice(firm: Firm, id: string, today: string): Invoice {
  return describeInvoice(firm, firm.need("invoices", id), today);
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
    run: ({ firm, clock }, { id }) => needInvoice(firm, id, clock.today()),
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
    // The status follows from receipts and mails.
    run: ({ firm, clock }, { id, status: _status, lineItems, ...changes }) =>
      firm.together(() => {
        const today = clock.today();
        const before = firm.need("invoices", id);
        const shown = describeInvoice(firm, before, today);
        if (shown.status === "converted") {
          throw new Refusal(
            "conflict",
            `${shown.documentNumber} was converted. Change the invoice made from it.`,
          );
        }
        const bankAccountId =
          changes.bankAccountId === undefined ? shown.bankAccountId : changes.bankAccountId;
        const lines = lineItems && linesWith(lineItems, before.lineItems);
        const after = { ...before, ...changes, ...lines, bankAccountId };
        needDays(changes);
        checkAccount(firm, after, before);
        if (lineItems) checkLines(firm, lineItems, before.lineItems);
        checkPaid(shown, after);
        const documentNumber = renumbered(firm, shown, after);
        const invoice = firm.edit("invoices", id, { ...changes, ...lines, documentNumber });
        markTasks(firm, [...before.taskIds, ...invoice.taskIds], today);
        return describeInvoice(firm, invoice, today);
      }),
  },
  "invoices.delete": {
    right: "invoices:delete",
    run: ({ firm, clock }, { id }) =>
      firm.together(() => {
        const { documentNumber, taskIds } = firm.need("invoices", id);
        const [receipt] = firm.whole.list("payments", { invoiceIds: id });
        if (receipt) {
          const message = `The receipt ${receipt.documentNumber} settles ${documentNumber}. Delete that first.`;
          throw new Refusal("conflict", message);
        }
        firm.remove("invoices", id);
        markTasks(firm, taskIds, clock.today());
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
        markTasks(firm, invoice.taskIds, today);
        return describeInvoice(firm, invoice, today);
      }),
  },
  "invoices.downloadPdf": {
    right: "invoices:view",
    run: async ({ firm, clock }, { id }) => {
      // A kept reply would leave no trace of the next download.
      firm.reading.isPassing = true;
      const invoice = needInvoice(firm, id, clock.today());
      const file = await invoicePdf(firm, invoice);
      const summary = `downloaded the PDF of ${invoice.documentNumber}`;
      firm.log("invoices", firm.need("invoices", id), { happened: "pdfDownloaded", summary });
      return file;
    },
  },
  "invoices.sendEmail": {
    right: "invoices:create",
    run: async (request, { id, accountId, to, cc, subject, message }) => {
      const { firm, clock } = request;
      const invoice = describeInvoice(firm, firm.needCovered("invoices", id), clock.today());
      const { documentNumber, billingOrgId } = invoice;
      const { fileName, base64Data } = await invoicePdf(firm, invoice);
      const attachment = { fileName, mimeType: "application/pdf", base64Data };
      const mail = { to, cc, subject: subject || documentNumber, text: message ?? "", attachment };
      await mailClient(request, mail, { accountId, billingOrgId });
      firm.together(() => {
        const sent = firm.need("invoices", id);
        if (!sent.sentAt) firm.whole.write("invoices", { ...sent, sentAt: clock.now() });
        firm.log("invoices", sent, { happened: "emailed", summary: `mailed ${documentNumber}` });
        markTasks(firm, sent.taskIds, clock.today());
      });
      return { sent: true };
    },
  },
});
