import { checkDays, checkOrder } from "@server/store/clock";
import type { Dsc } from "@/contract/dsc";

type Validity = { [Field in "issuedDate" | "expiryDate"]?: Dsc[Field] | null };

/** Refuses days of a certificate or a licence that can't be. When it was issued needn't be known. */
export function checkValidity(changes: Validity, before?: Validity): void {
  checkDays({ issuedDate: changes.issuedDate || undefined, expiryDate: changes.expiryDate ?? undefined });
  checkOrder(["issuedDate", "expiryDate"], changes, before);
}
