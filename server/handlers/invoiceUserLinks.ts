import { defineHandlers } from "@server/api/defineHandlers";
import { checkStillInFirm } from "@server/business/staff";
import type { Firm } from "@server/store/firm";
import { initialsOf } from "@server/store/identifiers";
import type { RecordOf } from "@server/store/tables";
import type { InvoiceUserLink, invoiceUserLinkOperations } from "@/contract/invoiceUserLinks";

function describe(firm: Firm, link: RecordOf<"invoiceUserLinks">): InvoiceUserLink {
  const userName = firm.nameOf("staff", link.userId);
  return { ...link, userName, userInitials: initialsOf(userName) };
}

export const invoiceUserLinks = defineHandlers<typeof invoiceUserLinkOperations>({
  "invoiceUserLinks.list": {
    right: "invoices:view",
    run: ({ firm }, { invoiceId }) => {
      firm.getOrThrow("invoices", invoiceId);
      return { items: firm.list("invoiceUserLinks", { invoiceId }).map((link) => describe(firm, link)) };
    },
  },
  "invoiceUserLinks.add": {
    right: "invoices:edit",
    run: ({ firm }, { invoiceId, userId }) =>
      firm.runInTransaction(() => {
        const invoice = firm.getEditableOrThrow("invoices", invoiceId);
        const existingLink = firm
          .list("invoiceUserLinks", { invoiceId })
          .find((link) => link.userId === userId);
        if (existingLink) return describe(firm, existingLink);
        checkStillInFirm(firm, userId);
        const link = describe(firm, firm.add("invoiceUserLinks", { invoiceId, userId }));
        const summary = `linked ${link.userName} to ${invoice.documentNumber}`;
        firm.log("invoices", invoice, { happened: "userLinked", summary });
        return link;
      }),
  },
  "invoiceUserLinks.remove": {
    right: "invoices:edit",
    run: ({ firm }, { id }) =>
      firm.runInTransaction(() => {
        const { invoiceId, userId } = firm.remove("invoiceUserLinks", id);
        const invoice = firm.getOrThrow("invoices", invoiceId);
        const summary = `unlinked ${firm.nameOf("staff", userId)} from ${invoice.documentNumber}`;
        firm.log("invoices", invoice, { happened: "userUnlinked", summary });
        return {};
      }),
  },
});
