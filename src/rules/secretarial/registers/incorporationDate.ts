import { isDate } from "@/rules/secretarial/common/dates";
import type { AutofillHelpers, RegisterEntry } from "@/rules/secretarial/common/model";

/** What is dated at the incorporation takes the company's date, and gives it back once it is something else. */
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
