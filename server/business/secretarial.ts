import type { Firm } from "@server/store/firm";
import type { SecretarialRecord } from "@/contract/secretarialRecords";
import { registerShort } from "@/rules/secretarial/catalogue";

/** Names a company's register in the log, such as "Charges of Silk House". */
export const registerTitle = (
  firm: Firm,
  { register, companyId }: Pick<SecretarialRecord, "register" | "companyId">,
): string => `${registerShort(register)} of ${firm.nameOf("secretarialCompanies", companyId)}`;
