import type { KeptFile } from "@server/store/files";
import { bankAccountSchema } from "@/contract/bankAccounts";
import { type BillingOrg, billingOrgSchema } from "@/contract/billingOrgs";
import { shownAs, table } from "./table";

export interface BillingOrgRecord extends Omit<BillingOrg, "hasLogo" | "logoOriginalName" | "logoMimeType"> {
  logo?: KeptFile;
}

export const billingOrgTables = {
  billingOrgs: table(shownAs<BillingOrgRecord>(billingOrgSchema), {
    noun: "billing organisation",
    name: "legalName",
    order: "legalName",
    resource: "billing-organizations",
  }),
  bankAccounts: table(bankAccountSchema, {
    of: { billingOrgId: "billingOrgs" },
    noun: "bank account",
    name: "bankName",
    order: "priority",
    resource: "bank-accounts",
  }),
};
