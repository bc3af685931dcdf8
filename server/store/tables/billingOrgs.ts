import type { StoredFile } from "@server/store/files";
import { bankAccountSchema } from "@/contract/bankAccounts";
import { type BillingOrg, billingOrgSchema } from "@/contract/billingOrgs";
import { storedAs, table } from "./table";

export interface BillingOrgRecord extends Omit<BillingOrg, "hasLogo" | "logoOriginalName" | "logoMimeType"> {
  logo?: StoredFile;
}

export const billingOrgTables = {
  billingOrgs: table(storedAs<BillingOrgRecord>(billingOrgSchema), {
    noun: "billing organisation",
    name: "legalName",
    order: "legalName",
    resource: "billing-organizations",
  }),
  bankAccounts: table(bankAccountSchema, {
    parents: { billingOrgId: "billingOrgs" },
    noun: "bank account",
    name: "bankName",
    order: "priority",
    resource: "bank-accounts",
  }),
};
