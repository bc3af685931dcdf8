import { groupBy } from "@/rules/groupBy";
import { fyFromDate } from "@/rules/secretarial/common/dates";
import { memoizeByContext } from "@/rules/secretarial/common/memoizeByContext";
import type { RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { norm, sortByText, str } from "@/rules/secretarial/common/textAndNumbers";
import { meetingYear } from "./agm";

/** Rewrites the years in a text, written "2024-25" or "24-25". */
const yearsIn = (text: string, rewrite: (label: string) => string) =>
  text.replace(/(?<!\d)(?:\d{2})?(\d{2})-(\d{2})(?!\d)/g, (label, start, end) =>
    Number(end) === (Number(start) + 1) % 100 ? rewrite(label) : label,
  );
const shortOf = (label: string) => label.slice(2);

/** A text with one year in the place of another. */
const inYear = (text: string, from: string, to: string) =>
  yearsIn(
    text.replaceAll(from, () => to),
    (label) => (label === shortOf(from) ? shortOf(to) : label),
  );

/** The serial number that follows on the latest earlier meeting of the same type; empty when there is none. */
export function nextSerial(ctx: RulesContext, { id, type, date }: RegisterEntry): string {
  const on = str(date);
  const earlier = ctx.all("meetings").filter((meeting) => {
    const isLater = on && str(meeting.date) && str(meeting.date) > on;
    return meeting.id !== id && meeting.type === type && str(meeting.serial) && !isLater;
  });
  const previous = sortByText(earlier, (meeting) => str(meeting.date)).at(-1);
  if (!previous) return "";

  const serial = str(previous.serial);
  const oldYear = str(previous.fy) || fyFromDate(previous.date);
  const newYear = fyFromDate(date);
  const hasChanged = type !== "AGM" && oldYear !== "" && newYear !== "" && oldYear !== newYear;
  const renewed = (text: string) => (hasChanged ? inYear(text, oldYear, newYear) : text);
  const mode = str(ctx.company.meetingSerialMode);
  const restarts = hasChanged && (mode === "Restart" || (!mode && renewed(serial) !== serial));

  // The number is looked for beside the years, which blanks of the same length stand for.
  const blank = (label: string) => " ".repeat(label.length);
  const beside = oldYear ? serial.replaceAll(oldYear, blank) : serial;
  const found = /(?<!\d)\d{1,3}(?!\d)/.exec(yearsIn(beside, blank));
  if (!found) return "";
  const [digits] = found;
  const next = String(restarts ? 1 : Number(digits) + 1);
  return [
    renewed(serial.slice(0, found.index)),
    digits.startsWith("0") ? next.padStart(digits.length, "0") : next,
    renewed(serial.slice(found.index + digits.length)),
  ].join("");
}

/** Committees count each for itself. */
const NUMBERED = ["Board Meeting", "AGM", "EGM"];
const placeInSeries = (meeting: RegisterEntry) =>
  [str(meeting.type), meetingYear(meeting), norm(meeting.serial)].join("\n");
const bySerial = memoizeByContext((ctx) => groupBy(ctx.all("meetings"), placeInSeries));

/** Tells when another meeting of the same type and year has the same serial number. */
export function serialCheck(ctx: RulesContext, meeting: RegisterEntry, warn: (message: string) => void) {
  const { id, type, serial } = meeting;
  if (!NUMBERED.includes(str(type)) || !str(serial)) return;
  if (
    !bySerial(ctx)
      .get(placeInSeries(meeting))
      ?.some((other) => other.id !== id)
  )
    return;
  warn(`Serial no. ${str(serial)} is already used for another ${str(type)} of ${meetingYear(meeting)}.`);
}
