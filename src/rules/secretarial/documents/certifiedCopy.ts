import type { TemplateKind } from "@/contract/constants/secretarialTemplates";
import { today } from "@/rules/secretarial/common/dates";
import type { RulesContext } from "@/rules/secretarial/common/model";
import { roAddressOn } from "@/rules/secretarial/registers/ro";
import { B, type DocBlock, dayOf, fmtT, longD, oneLine, P, ph, upper } from "./blocks";
import type { DraftField, DraftSection, DraftValues } from "./drafts";
import { signBlocks } from "./signing";

// The parts that all certified copies of resolutions have in common. A copy proves a decision, for example to a bank.

/** The fields about the meeting that passed the resolution. */
export const meetingFields = (sec: string, meeting: string): (DraftSection | DraftField)[] => [
  { sec },
  { k: "mDate", l: `Date of the ${meeting}`, t: "date" },
  { k: "mTime", l: `Time of the ${meeting}`, t: "time" },
  { k: "mDay", l: "Day (filled in from the date)", t: "text", ro: true },
  {
    k: "venue",
    l: "Venue of the meeting",
    t: "text",
    hint: "Filled in with the registered office; change it if the meeting was held elsewhere.",
  },
];

export const registeredOffice = (ctx: RulesContext): string => oneLine(roAddressOn(ctx));
export const initialCopyValues = (ctx: RulesContext): DraftValues => ({
  venue: registeredOffice(ctx),
  signDate: today(),
});

const HEADING_START = "CERTIFIED TRUE COPY OF THE RESOLUTION PASSED";
const HEADINGS: Record<TemplateKind, string> = {
  "Board resolution": `${HEADING_START} AT THE MEETING OF THE BOARD OF DIRECTORS OF `,
  "Shareholders' resolution": `${HEADING_START} AT THE GENERAL MEETING OF THE MEMBERS OF `,
  "Resolution by circulation": `${HEADING_START} BY CIRCULATION BY THE BOARD OF DIRECTORS OF `,
};

/** Creates the heading, which says who passed the resolution, and when and where. */
export function copyHeading(
  kind: TemplateKind,
  { mDate, mTime, venue }: DraftValues,
  name: string,
): DocBlock {
  const opening = [HEADINGS[kind], B] as const;
  const date = longD(mDate);
  if (kind === "Resolution by circulation") {
    return P([opening, [name, B], [" ON ", B], ph(upper(date), "DATE", B)], { border: true });
  }
  const meetingParts = [
    [" HELD ON ", date && `${dayOf(mDate)}, ${date}`, "DAY, DATE"],
    [" AT ", fmtT(mTime), "TIME"],
    [" AT ", oneLine(venue), "VENUE / REGISTERED OFFICE OF THE COMPANY"],
  ];
  const runs = meetingParts.flatMap(([before, value, label]) => [
    [before, B] as const,
    ph(upper(value), label, B),
  ]);
  return P([opening, [name, B], ...runs], { border: true });
}

/** Creates the end of the copy, with space for the signature. */
export const copyEnding = (values: DraftValues, name: string): DocBlock[] => [
  P([["//Certified True Copy//"]], { align: "center" }),
  ...signBlocks(values, name),
];
