import { meetings } from "@/rules/secretarial/common/context";
import {
  addDays,
  addMonths,
  firstFyEnd,
  fmtD,
  fyEndFromLabel,
  fyFromDate,
  isDate,
  meetFy,
} from "@/rules/secretarial/common/dates";
import type { CheckCollector } from "@/rules/secretarial/common/findings";
import type {
  Conditional,
  RegisterEntry,
  RegisterField,
  RulesContext,
} from "@/rules/secretarial/common/model";
import { sortByText, str } from "@/rules/secretarial/common/textAndNumbers";

/** Whether the Registrar gave more time for an AGM. */
export function agmExtFields(when: NonNullable<Conditional["when"]>): RegisterField[] {
  const extended: Conditional["when"] = (entry, ctx) => when(entry, ctx) && entry.agmExt === "Yes";
  return [
    {
      k: "agmExt",
      l: "Whether extension for AGM has been obtained?",
      t: "yesno",
      when,
      hint: "The Registrar may extend the time for holding an AGM, other than the first AGM, by up to 3 months",
    },
    {
      k: "agmExtDate",
      l: "Extended due date for AGM",
      t: "date",
      when: extended,
      hint: "Date up to which the Registrar has allowed the AGM to be held",
    },
    { k: "agmExtRef", l: "Registrar's approval / SRN", t: "text", mono: true, when: extended },
  ];
}

/** Three months later, from the end of a month to the end of a month. */
function plus3(date: string): string {
  const nextDay = addDays(date, 1);
  return nextDay.endsWith("-01") ? addDays(addMonths(nextDay, 3), -1) : addMonths(date, 3);
}

/** By when the AGM for a financial year must be held. */
export function agmDue(entry: RegisterEntry, fyEnd: string, first: boolean, previous: string) {
  const due6 = addMonths(fyEnd, first ? 9 : 6);
  const due15 = previous && addMonths(previous, 15);
  const orig = due15 && due15 < due6 ? due15 : due6;
  const ext = !first && entry.agmExt === "Yes" && isDate(entry.agmExtDate) ? entry.agmExtDate : "";
  return {
    /** The first AGM has nine months, and can't be extended. */
    first,
    due6,
    /** Fifteen months after the previous AGM. */
    due15,
    orig,
    ext,
    extMax: plus3(orig),
    due: ext || orig,
  };
}
type AgmDue = ReturnType<typeof agmDue>;

export const withinOf = ({ first }: AgmDue): string =>
  first
    ? "within 9 months of the end of the first financial year"
    : "within 6 months of the end of the financial year";

/** An extension is claimed, and its checks ask for what is missing: nothing else is said about the date. */
export const isExtended = ({ agmExt }: RegisterEntry, { first }: AgmDue): boolean =>
  agmExt === "Yes" && !first;

/** What is amiss with an extension. */
export function agmExtChecks(entry: RegisterEntry, { first, orig, extMax }: AgmDue, found: CheckCollector) {
  const { agmExt, agmExtDate, agmExtRef } = entry;
  if (agmExt !== "Yes") return;
  if (first) {
    found.bad(
      "The first AGM cannot be extended. It must be held within 9 months of the end of the first financial year.",
    );
    return;
  }
  if (!isDate(agmExtDate)) {
    found.warn("Enter the extended due date allowed by the Registrar.");
  } else {
    if (agmExtDate <= orig) {
      found.warn(
        `The extended due date (${fmtD(agmExtDate)}) is not later than the original due date (${fmtD(orig)}).`,
      );
    }
    if (agmExtDate > extMax) {
      found.bad(
        `The Registrar can extend an AGM by at most 3 months. The latest extended date is ${fmtD(extMax)}.`,
      );
    }
  }
  if (!str(agmExtRef)) found.info("Record the Registrar's approval / SRN and upload the approval.");
}

export const agms = (ctx: RulesContext): RegisterEntry[] =>
  meetings(ctx, "AGM").filter(({ date }) => isDate(date));

/** The financial year that a meeting is recorded for. */
export const meetingYear = (meeting: RegisterEntry): string => str(meeting.fy) || meetFy(meeting);

/** Years are told apart by their ends: "2024-2025" is "2024-25". */
const endOf = (label: string) => fyEndFromLabel(label) || label;
export const agmYearEnd = (agm: RegisterEntry): string => endOf(meetingYear(agm));

/** The AGM recorded for a financial year. */
export const agmForFy = (ctx: RulesContext, fy: unknown): RegisterEntry | undefined =>
  str(fy) ? agms(ctx).find((agm) => agmYearEnd(agm) === endOf(str(fy))) : undefined;

/** Which year an AGM of the meetings register is for, and by when it must be held. */
export function agmInfo(ctx: RulesContext, entry: RegisterEntry) {
  const firstEnd = firstFyEnd(ctx);
  if (!firstEnd) return null;
  const orderOf = ({ date, id }: RegisterEntry) => `${str(date)} ${id ?? ""}`;
  const others = sortByText(
    agms(ctx).filter(({ id }) => id !== entry.id),
    orderOf,
  );
  const earlier = isDate(entry.date) ? others.filter((other) => orderOf(other) < orderOf(entry)) : others;
  const prev = earlier.at(-1);
  // The first AGM is for the first year, the second for the second, unless its label says otherwise.
  const fyEnd = fyEndFromLabel(entry.fy) || addMonths(firstEnd, 12 * earlier.length);
  return {
    ...agmDue(entry, fyEnd, fyEnd === firstEnd, str(prev?.date)),
    fyEnd,
    before: fyEnd < firstEnd,
    prev,
    fy: fyFromDate(fyEnd),
  };
}
