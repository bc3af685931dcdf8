import type { Firm } from "@server/store/firm";
import type { SecretarialRecord } from "@/contract/secretarialRecords";
import { registerShort } from "@/rules/secretarial/catalogue";

/** Where an entry stands, in the log: "Charges of Silk House". */
export const registerPlace = (
  firm: Firm,
  { register, companyId }: Pick<SecretarialRecord, "register" | "companyId">,
): string => `${registerShort(register)} of ${firm.nameOf("secretarialCompanies", companyId)}`;
