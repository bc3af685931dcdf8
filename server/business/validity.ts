import { checkDateOrder, checkDates } from "@server/store/clock";
import type { Dsc } from "@/contract/dsc";

type ValidityDates = { [Field in "issuedDate" | "expiryDate"]?: Dsc[Field] | null };

/** Refuses invalid dates, and an expiry date before the issue date. The issue date is optional. */
export function checkValidityDates(changes: ValidityDates, before?: ValidityDates): void {
  checkDates({ issuedDate: changes.issuedDate || undefined, expiryDate: changes.expiryDate ?? undefined });
  checkDateOrder(["issuedDate", "expiryDate"], changes, before);
}
