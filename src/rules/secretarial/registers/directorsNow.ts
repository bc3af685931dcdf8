import { memoizeByContext } from "@/rules/secretarial/common/memoizeByContext";
import type { RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { norm, sortByText, str } from "@/rules/secretarial/common/textAndNumbers";

export const DIR_INC = "At the time of incorporation";
const DIR_CEASE = [
  "Resignation",
  "Removal",
  "Death",
  "Disqualification (Section 164)",
  "Vacation of office (Section 167)",
  "Retirement / end of term",
  "Cessation (other)",
];
/** Officers who aren't directors. */
export const KMP_ONLY: readonly string[] = ["Company Secretary", "CFO", "CEO"];

export const isCease = (event: unknown): boolean => DIR_CEASE.includes(str(event));
/** Only these two events bring somebody into office. */
export const isAppt = (event: unknown): boolean => event === "Appointment" || event === DIR_INC;

/** What tells people apart: the number, or the name where there is none. */
export const dirKey = ({ din, name }: RegisterEntry): string => str(din) || norm(name);

/** What later events may change. */
const PARTICULARS = ["address", "email", "mobile", "salutation", "designation", "cat1", "cat2"];

/** One person's office: the values of the appointment, with what was changed since. */
export interface DirectorState extends RegisterEntry {
  appointed: string;
  changed: string;
  /** Empty while in office. */
  ceased: string;
}

/** Everybody who was ever appointed. What is dated in the future counts too. */
export const directorsNow = memoizeByContext((ctx): readonly DirectorState[] => {
  const directors = new Map<string, DirectorState>();
  for (const entry of sortByText(ctx.all("directors"), ({ date }) => str(date))) {
    const key = dirKey(entry);
    const date = str(entry.date);
    const director = directors.get(key);
    if (!key) continue;
    if (isAppt(entry.event)) {
      directors.set(key, { ...entry, appointed: date, changed: "", ceased: "" });
    } else if (director && isCease(entry.event)) {
      director.ceased = date;
    } else if (director) {
      director.changed = date;
      if (str(entry.event).startsWith("Change in particulars") && str(entry.name)) director.name = entry.name;
      for (const particular of PARTICULARS) {
        if (str(entry[particular])) director[particular] = entry[particular];
      }
    }
  }
  return [...directors.values()];
});

/** The directors in office. */
export const boardNow = (ctx: RulesContext): DirectorState[] =>
  directorsNow(ctx).filter(({ ceased, designation }) => !ceased && !KMP_ONLY.includes(str(designation)));

export function minDirectors({ company }: RulesContext): number {
  if (company.kind === "One Person Company") return 1;
  return company.kind === "Public Limited" ? 3 : 2;
}
