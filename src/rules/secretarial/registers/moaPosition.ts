import { addMonths, isDate, today } from "@/rules/secretarial/common/dates";
import type { RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { sortByText, str } from "@/rules/secretarial/common/textAndNumbers";
import { amend, inc } from "@/rules/secretarial/shares/authorisedCapital";

export const NAME_CHANGE = "Change of name";
export const OBJECTS_CHANGE = "Change in objects";
export const SHIFT_AMD = "Shifting of registered office to another state";

export const hasAmendType = (entry: RegisterEntry, amendType: string): boolean =>
  amend(entry) && entry.amendType === amendType;

/** The contents of the memorandum of association, and the dates since which they apply. */
interface MoaPosition {
  name: string;
  state: string;
  objects: string;
  nameDate: string;
  stateDate: string;
  objectsDate: string;
}

/** Returns the contents of the memorandum on the date `on`. An empty date includes all recorded amendments. */
export function moaNow(ctx: RulesContext, on: string): MoaPosition {
  const dateOf = (entry: RegisterEntry) => str(entry.date) || str(entry.resDate);
  const entries = ctx.all("moa").filter((entry) => {
    const date = dateOf(entry);
    return (inc(entry) || amend(entry)) && date && !(on && date > on);
  });
  const position = { name: "", state: "", objects: "", nameDate: "", stateDate: "", objectsDate: "" };
  for (const entry of sortByText(entries, dateOf)) {
    const set = (key: "name" | "state" | "objects", value: unknown) => {
      if (!str(value)) return;
      position[key] = str(value);
      position[`${key}Date`] = dateOf(entry);
    };
    if (inc(entry)) {
      set("name", entry.incName);
      set("state", entry.roState);
      set("objects", entry.objects);
    }
    if (hasAmendType(entry, NAME_CHANGE)) set("name", entry.newName);
    if (hasAmendType(entry, OBJECTS_CHANGE)) set("objects", entry.newObjects);
    if (hasAmendType(entry, SHIFT_AMD)) set("state", entry.newState);
  }
  return position;
}

/**
 * Finds a change of name in the last two years. During this time, letterheads show "Formerly known as" with the old
 * name.
 */
export function formerName(ctx: RulesContext, asOf?: string): RegisterEntry | null {
  const on = isDate(asOf) ? asOf : today();
  const earliestDate = addMonths(on, -24);
  const changes = ctx
    .all("moa")
    .filter(
      (entry) =>
        hasAmendType(entry, NAME_CHANGE) &&
        str(entry.oldName) &&
        isDate(entry.date) &&
        entry.date <= on &&
        entry.date >= earliestDate,
    );
  return sortByText(changes.toReversed(), ({ date }) => str(date)).at(-1) ?? null;
}
