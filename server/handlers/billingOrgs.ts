import { defineHandlers } from "@server/api/defineHandlers";
import { ensureOnePrimary } from "@server/business/billingOrgs";
import { checkInvoicePrefix } from "@server/business/documentNumbers";
import { checkPrintable } from "@server/business/pdf";
import { checkEditConflict } from "@server/store/editConflicts";
import type { Firm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import type { BillingOrgRecord } from "@server/store/tables/billingOrgs";
import {
  type BillingOrg,
  type billingOrgOperations,
  updateBillingOrgInputSchema,
} from "@/contract/billingOrgs";

const describe = ({ logo, ...org }: BillingOrgRecord): BillingOrg => ({
  ...org,
  hasLogo: logo !== undefined,
  ...(logo && { logoOriginalName: logo.originalName, logoMimeType: logo.mimeType }),
});

const ensureOnePrimaryOrg = (firm: Firm, chosenId?: string) =>
  ensureOnePrimary(firm, "billingOrgs", firm.list("billingOrgs"), chosenId);

export const billingOrgs = defineHandlers<typeof billingOrgOperations>({
  "billingOrgs.list": {
    right: "anyStaff",
    run: ({ firm }) => ({ items: firm.list("billingOrgs").map(describe) }),
  },
  "billingOrgs.get": {
    right: "anyStaff",
    run: ({ firm }, { id }) => describe(firm.getOrThrow("billingOrgs", id)),
  },
  "billingOrgs.create": {
    right: "settings:manage",
    run: ({ firm }, fields) => {
      checkInvoicePrefix(fields.invoicePrefix);
      return firm.runInTransaction(() => {
        const { id } = firm.add("billingOrgs", { ...fields, isPrimary: false, status: "active" });
        ensureOnePrimaryOrg(firm);
        return describe(firm.getOrThrow("billingOrgs", id));
      });
    },
  },
  "billingOrgs.update": {
    right: "settings:manage",
    run: ({ firm }, { id, madeOf, ...changes }) => {
      const before = firm.getOrThrow("billingOrgs", id);
      checkEditConflict(updateBillingOrgInputSchema, madeOf, before, changes);
      // A prefix that was stored before this check existed may stay.
      if (changes.invoicePrefix !== before.invoicePrefix) checkInvoicePrefix(changes.invoicePrefix);
      // An empty currency or country leaves the stored one unchanged.
      const currency = changes.currency || undefined;
      const country = changes.country || undefined;
      return describe(firm.edit("billingOrgs", id, { ...changes, currency, country }));
    },
  },
  "billingOrgs.setPrimary": {
    right: "settings:manage",
    run: ({ firm }, { id }) =>
      firm.runInTransaction(() => {
        const org = firm.getOrThrow("billingOrgs", id);
        ensureOnePrimaryOrg(firm, id);
        const summary = `made ${org.legalName} the primary billing organisation`;
        firm.log("billingOrgs", org, { happened: "madePrimary", summary });
        return describe(firm.getOrThrow("billingOrgs", id));
      }),
  },
  "billingOrgs.delete": {
    right: "settings:manage",
    run: ({ firm }, { id }) =>
      firm.runInTransaction(() => {
        // The logo's file isn't deleted, because issued documents still show it.
        firm.remove("billingOrgs", id);
        ensureOnePrimaryOrg(firm);
        return { id };
      }),
  },
  "billingOrgs.uploadLogo": {
    right: "settings:manage",
    run: async ({ firm }, { id, ...file }) => {
      firm.getOrThrow("billingOrgs", id);
      await checkPrintable("base64Data", file.base64Data, {
        queue: "invoices",
        requesterId: firm.requesterId,
      });
      return firm.runInTransaction(() => {
        const { legalName } = firm.getOrThrow("billingOrgs", id);
        // The old logo's file isn't deleted, because documents that were issued with it still show it.
        const summary = `changed the logo of ${legalName}`;
        return describe(firm.edit("billingOrgs", id, { logo: firm.files.save(file) }, { summary }));
      });
    },
  },
  "billingOrgs.getLogo": {
    right: "anyStaff",
    run: ({ firm }, { id }) => {
      const { logo, legalName } = firm.getOrThrow("billingOrgs", id);
      if (!logo) throw new Refusal("not_found", `${legalName} has no logo.`);
      return firm.files.getOrThrow(logo.id);
    },
  },
});
