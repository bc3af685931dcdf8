import { isDate } from "@/rules/secretarial/common/dates";
import type { AutofillHelpers, RegisterEntry } from "@/rules/secretarial/common/model";

/**
 * Fills in the date of incorporation for an "Incorporation" entry. Clears it if the user then selects another event.
 */
export function incorporationDate(
  draft: RegisterEntry,
  changedKey: string,
  { ctx: { company }, put, clear }: AutofillHelpers,
) {
  if (changedKey !== "event" && changedKey !== "*") return;
  if (draft.event !== "Incorporation") {
    if (draft.date === company.incDate) clear("date");
  } else if (isDate(company.incDate)) {
    put("date", company.incDate);
  }
}
