import { groupBy } from "@/rules/groupBy";
import { fyFromDate } from "@/rules/secretarial/common/dates";
import { memoizeByContext } from "@/rules/secretarial/common/memoizeByContext";
import type { RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { norm, sortByText, str } from "@/rules/secretarial/common/textAndNumbers";
import { meetingFyLabel } from "./agm";

/** Rewrites each financial year in a text. The years can have the form "2024-25" or "24-25". */
const mapFyLabels = (text: string, rewrite: (label: string) => string) =>
  text.replace(/(?<!\d)(?:\d{2})?(\d{2})-(\d{2})(?!\d)/g, (label, start, end) =>
    Number(end) === (Number(start) + 1) % 100 ? rewrite(label) : label,
  );
const shortFyLabel = (label: string) => label.slice(2);

/** Replaces a financial year in a text by another, also where the text contains it in the short form "24-25". */
const replaceFyLabel = (text: string, from: string, to: string) =>
  mapFyLabels(
    text.replaceAll(from, () => to),
    (label) => (label === shortFyLabel(from) ? shortFyLabel(to) : label),
  );

/**
 * Suggests the serial number after that of the previous meeting of the same type: "BM 4" after "BM 3". Returns "" if no
 * previous meeting has a number.
 */
export function nextSerial(ctx: RulesContext, { id, type, date }: RegisterEntry): string {
  const meetingDate = str(date);
  const earlier = ctx.all("meetings").filter((meeting) => {
    const isLater = meetingDate && str(meeting.date) && str(meeting.date) > meetingDate;
    return meeting.id !== id && meeting.type === type && str(meeting.serial) && !isLater;
  });
  const previous = sortByText(earlier, (meeting) => str(meeting.date)).at(-1);
  if (!previous) return "";

  const serial = str(previous.serial);
  const oldYear = str(previous.fy) || fyFromDate(previous.date);
  const newYear = fyFromDate(date);
  // The numbers of AGMs never restart, and the text around them stays.
  const hasYearChanged = type !== "AGM" && oldYear !== "" && newYear !== "" && oldYear !== newYear;
  const replaceYear = (text: string) => (hasYearChanged ? replaceFyLabel(text, oldYear, newYear) : text);
  const mode = str(ctx.company.meetingSerialMode);
  // If the company has chosen neither "Restart" nor "Continuous", only numbers that contain their year restart.
  const restartsAtOne = hasYearChanged && (mode === "Restart" || (!mode && replaceYear(serial) !== serial));

  // The digits of a year aren't the number. Blanks of the same length replace them, so that `match.index` is a position
  // in `serial`.
  const toBlanks = (label: string) => " ".repeat(label.length);
  const textWithoutFyLabel = oldYear ? serial.replaceAll(oldYear, toBlanks) : serial;
  const match = /(?<!\d)\d{1,3}(?!\d)/.exec(mapFyLabels(textWithoutFyLabel, toBlanks));
  if (!match) return "";
  const [digits] = match;
  const nextNumber = String(restartsAtOne ? 1 : Number(digits) + 1);
  return [
    replaceYear(serial.slice(0, match.index)),
    digits.startsWith("0") ? nextNumber.padStart(digits.length, "0") : nextNumber,
    replaceYear(serial.slice(match.index + digits.length)),
  ].join("");
}

/** Committee meetings aren't included, because each committee numbers its own meetings. */
const TYPES_WITH_UNIQUE_SERIAL = ["Board Meeting", "AGM", "EGM"];
const serialKey = (meeting: RegisterEntry) =>
  [str(meeting.type), meetingFyLabel(meeting), norm(meeting.serial)].join("\n");
const meetingsBySerial = memoizeByContext((ctx) => groupBy(ctx.all("meetings"), serialKey));

/** Warns if another meeting of the same type and financial year has the same serial number. */
export function duplicateSerialCheck(
  ctx: RulesContext,
  meeting: RegisterEntry,
  warn: (message: string) => void,
) {
  const { id, type, serial } = meeting;
  if (!TYPES_WITH_UNIQUE_SERIAL.includes(str(type)) || !str(serial)) return;
  if (
    !meetingsBySerial(ctx)
      .get(serialKey(meeting))
      ?.some((other) => other.id !== id)
  )
    return;
  warn(`Serial no. ${str(serial)} is already used for another ${str(type)} of ${meetingFyLabel(meeting)}.`);
}
