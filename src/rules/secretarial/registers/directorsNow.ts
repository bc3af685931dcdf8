import { memoizeByContext } from "@/rules/secretarial/common/memoizeByContext";
import type { RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { norm, sortByText, str } from "@/rules/secretarial/common/textAndNumbers";

/** The event of the first directors, whom the articles of association name. */
export const DIR_INC = "At the time of incorporation";
/** The events that end a person's office. */
const DIR_CEASE = [
  "Resignation",
  "Removal",
  "Death",
  "Disqualification (Section 164)",
  "Vacation of office (Section 167)",
  "Retirement / end of term",
  "Cessation (other)",
];
/** The designations of key managerial personnel (KMP) who aren't directors. */
export const KMP_ONLY: readonly string[] = ["Company Secretary", "CFO", "CEO"];

export const isCease = (event: unknown): boolean => DIR_CEASE.includes(str(event));
/** Whether an event starts a person's office. A re-appointment or regularisation only continues it. */
export const isAppt = (event: unknown): boolean => event === "Appointment" || event === DIR_INC;

/** Identifies a person by their director identification number (DIN), or by name if there is none. */
export const dirKey = ({ din, name }: RegisterEntry): string => str(din) || norm(name);

/** The keys of the values that later events can change. */
const CHANGEABLE_KEYS = ["address", "email", "mobile", "salutation", "designation", "cat1", "cat2"];

/** One person's office: the values of the latest appointment, updated by later events. */
export interface DirectorState extends RegisterEntry {
  /**
   * The dates of the appointment, of the latest change, and of the end. `ceased` is empty while the person is in
   * office.
   */
  appointed: string;
  changed: string;
  ceased: string;
}

/** Returns everybody who was ever appointed. Events with a future date count as well. */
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
      // Entries about other changes may only spell the name differently.
      if (str(entry.event).startsWith("Change in particulars") && str(entry.name)) director.name = entry.name;
      for (const particular of CHANGEABLE_KEYS) {
        if (str(entry[particular])) director[particular] = entry[particular];
      }
    }
  }
  return [...directors.values()];
});

/** Returns the directors in office. */
export const boardNow = (ctx: RulesContext): DirectorState[] =>
  directorsNow(ctx).filter(({ ceased, designation }) => !ceased && !KMP_ONLY.includes(str(designation)));

/** Returns the minimum number of directors that the law requires. */
export function minDirectors({ company }: RulesContext): number {
  if (company.kind === "One Person Company") return 1;
  return company.kind === "Public Limited" ? 3 : 2;
}
