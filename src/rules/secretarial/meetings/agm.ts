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

/** Returns the fields about an extension: the Registrar of Companies can allow a company to hold its AGM later. */
export function agmExtFields(when: NonNullable<Conditional["when"]>): RegisterField[] {
  const isExtended: Conditional["when"] = (entry, ctx) => when(entry, ctx) && entry.agmExt === "Yes";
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
      when: isExtended,
      hint: "Date up to which the Registrar has allowed the AGM to be held",
    },
    { k: "agmExtRef", l: "Registrar's approval / SRN", t: "text", mono: true, when: isExtended },
  ];
}

/** Adds three months. The end of a month gives the end of another month: 31 December for 30 September. */
function plus3(date: string): string {
  const nextDay = addDays(date, 1);
  return nextDay.endsWith("-01") ? addDays(addMonths(nextDay, 3), -1) : addMonths(date, 3);
}

/**
 * Returns the due dates of the AGM for the financial year that ends on `fyEnd`. `first` is true for the company's first
 * AGM.
 */
export function agmDueDates(entry: RegisterEntry, fyEnd: string, first: boolean, previousAgmDate: string) {
  const due6 = addMonths(fyEnd, first ? 9 : 6);
  const due15 = previousAgmDate && addMonths(previousAgmDate, 15);
  const orig = due15 && due15 < due6 ? due15 : due6;
  const ext = !first && entry.agmExt === "Yes" && isDate(entry.agmExtDate) ? entry.agmExtDate : "";
  return {
    first,
    /** 6 months after the end of the financial year, or 9 months for the first AGM. */
    due6,
    /** 15 months after the previous AGM. Empty if there was none. */
    due15,
    /** The due date without an extension: the earlier one of `due6` and `due15`. */
    orig,
    /** The extended due date. Empty without an extension, and for the first AGM, which can't be extended. */
    ext,
    /** The latest date to which the Registrar can extend. */
    extMax: plus3(orig),
    /** The due date that applies. */
    due: ext || orig,
  };
}
type AgmDueDates = ReturnType<typeof agmDueDates>;

export const agmPeriodText = ({ first }: AgmDueDates): string =>
  first
    ? "within 9 months of the end of the first financial year"
    : "within 6 months of the end of the financial year";

/**
 * Whether the user has answered that there is an extension. As long as its date is missing, only `agmExtChecks` reports
 * something, because the due date isn't known.
 */
export const isExtensionClaimed = ({ agmExt }: RegisterEntry, { first }: AgmDueDates): boolean =>
  agmExt === "Yes" && !first;

/** Checks the date and the approval of an extension. */
export function agmExtChecks(
  entry: RegisterEntry,
  { first, orig, extMax }: AgmDueDates,
  collector: CheckCollector,
) {
  const { agmExt, agmExtDate, agmExtRef } = entry;
  if (agmExt !== "Yes") return;
  if (first) {
    collector.bad(
      "The first AGM cannot be extended. It must be held within 9 months of the end of the first financial year.",
    );
    return;
  }
  if (!isDate(agmExtDate)) {
    collector.warn("Enter the extended due date allowed by the Registrar.");
  } else {
    if (agmExtDate <= orig) {
      collector.warn(
        `The extended due date (${fmtD(agmExtDate)}) is not later than the original due date (${fmtD(orig)}).`,
      );
    }
    if (agmExtDate > extMax) {
      collector.bad(
        `The Registrar can extend an AGM by at most 3 months. The latest extended date is ${fmtD(extMax)}.`,
      );
    }
  }
  if (!str(agmExtRef)) collector.info("Record the Registrar's approval / SRN and upload the approval.");
}

export const datedAgms = (ctx: RulesContext): RegisterEntry[] =>
  meetings(ctx, "AGM").filter(({ date }) => isDate(date));

/** Returns the financial year that the user has entered for a meeting, or else the one that follows from its date. */
export const meetingFyLabel = (meeting: RegisterEntry): string => str(meeting.fy) || meetFy(meeting);

/** Makes the labels of a financial year comparable: "2024-2025" and "2024-25" both give 2025-03-31. */
const fyEndOrLabel = (label: string) => fyEndFromLabel(label) || label;
export const agmFyEnd = (agm: RegisterEntry): string => fyEndOrLabel(meetingFyLabel(agm));

/** Finds the AGM for a financial year, such as "2024-25". */
export const agmForFy = (ctx: RulesContext, fy: unknown): RegisterEntry | undefined =>
  str(fy) ? datedAgms(ctx).find((agm) => agmFyEnd(agm) === fyEndOrLabel(str(fy))) : undefined;

/** Returns the financial year of an AGM, and its due dates. Null if the date of incorporation is missing. */
export function agmInfo(ctx: RulesContext, entry: RegisterEntry) {
  const firstEnd = firstFyEnd(ctx);
  if (!firstEnd) return null;
  const sortKey = ({ date, id }: RegisterEntry) => `${str(date)} ${id ?? ""}`;
  const others = sortByText(
    datedAgms(ctx).filter(({ id }) => id !== entry.id),
    sortKey,
  );
  const earlier = isDate(entry.date) ? others.filter((other) => sortKey(other) < sortKey(entry)) : others;
  const prev = earlier.at(-1);
  // If no financial year is entered, the first AGM is for the first year, the second for the second, and so on.
  const fyEnd = fyEndFromLabel(entry.fy) || addMonths(firstEnd, 12 * earlier.length);
  return {
    ...agmDueDates(entry, fyEnd, fyEnd === firstEnd, str(prev?.date)),
    fyEnd,
    /** Whether the financial year is before the company's first one, so that it must be wrong. */
    before: fyEnd < firstEnd,
    /** The previous AGM. */
    prev,
    fy: fyFromDate(fyEnd),
  };
}
