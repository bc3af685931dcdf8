import { addMonths, isDate, today } from "@/rules/secretarial/common/dates";
import type { RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { sortByText, str } from "@/rules/secretarial/common/textAndNumbers";
import { amend, inc } from "@/rules/secretarial/shares/authorisedCapital";

export const NAME_CHG = "Change of name";
export const OBJECTS_CHG = "Change in objects";
export const SHIFT_AMD = "Shifting of registered office to another state";

export const isChange = (entry: RegisterEntry, amendType: string): boolean =>
  amend(entry) && entry.amendType === amendType;

/** What the memorandum says, and since when. */
interface MoaPosition {
  name: string;
  state: string;
  objects: string;
  nameDate: string;
  stateDate: string;
  objectsDate: string;
}

/** The memorandum as it stands on a day; without one, with all that is recorded. */
export function moaNow(ctx: RulesContext, on: string): MoaPosition {
  const dateOf = (entry: RegisterEntry) => str(entry.date) || str(entry.resDate);
  const entries = ctx.all("moa").filter((entry) => {
    const date = dateOf(entry);
    return (inc(entry) || amend(entry)) && date && !(on && date > on);
  });
  const position = { name: "", state: "", objects: "", nameDate: "", stateDate: "", objectsDate: "" };
  for (const entry of sortByText(entries, dateOf)) {
    const set = (what: "name" | "state" | "objects", value: unknown) => {
      if (!str(value)) return;
      position[what] = str(value);
      position[`${what}Date`] = dateOf(entry);
    };
    if (inc(entry)) {
      set("name", entry.incName);
      set("state", entry.roState);
      set("objects", entry.objects);
    }
    if (isChange(entry, NAME_CHG)) set("name", entry.newName);
    if (isChange(entry, OBJECTS_CHG)) set("objects", entry.newObjects);
    if (isChange(entry, SHIFT_AMD)) set("state", entry.newState);
  }
  return position;
}

/** The change of name that a letterhead still tells of: for two years it says "Formerly known as". */
export function formerName(ctx: RulesContext, asOf?: string): RegisterEntry | null {
  const on = isDate(asOf) ? asOf : today();
  const since = addMonths(on, -24);
  const changes = ctx
    .all("moa")
    .filter(
      (entry) =>
        isChange(entry, NAME_CHG) &&
        str(entry.oldName) &&
        isDate(entry.date) &&
        entry.date <= on &&
        entry.date >= since,
    );
  return sortByText(changes.toReversed(), ({ date }) => str(date)).at(-1) ?? null;
}
