import { isDeepStrictEqual } from "node:util";
import { fieldsIn, type Shape } from "@/contract/fields";
import { theirsInWords } from "@/rules/changes/theirsInWords";
import { Refusal } from "./refusal";

type Values = Readonly<Record<string, unknown>>;

const isBlank = (value: unknown) => value === undefined || value === null || value === "";

/**
 * A value as its field takes it: without what is only stored beside it, such as the sum of a line, and without blanks,
 * also at the ends of texts, where forms leave them out.
 */
function asTaken(field: Shape | undefined, value: unknown): unknown {
  const taken = field?.safeParse(value);
  const text = JSON.stringify([taken?.success ? taken.data : value], (_name, given) => {
    const part = typeof given === "string" ? given.trim() : given;
    return isBlank(part) ? undefined : part;
  });
  return JSON.parse(text);
}

/**
 * Refuses an update of what was something else than it is by now, and tells what that is. `stored` has it under the names
 * of the update's fields. What is there already as it is `wanted` was saved before, and its answer got lost.
 */
export function checkMadeOf(
  update: Shape,
  madeOf: Values = {},
  stored: object,
  wanted: Values = madeOf,
): void {
  const fields = fieldsIn(update);
  const now = stored as Values;
  const isThere = (name: string, value: unknown) =>
    isDeepStrictEqual(asTaken(fields[name], value), asTaken(fields[name], now[name]));
  // Beside the update's fields a record may hold what nobody reads, such as a sealed password.
  const disputed = Object.keys(fields).filter(
    (name) =>
      name in madeOf &&
      ![madeOf, wanted].some((known) => known[name] !== undefined && isThere(name, known[name])),
  );
  if (disputed.length === 0) return;
  const message = "A colleague has changed this meanwhile. Look at it again before you save.";
  const theirs = disputed.map((name) => [name, [theirsInWords(now[name])]]);
  throw new Refusal("conflict", message, {
    fieldErrors: { madeOf: [message], ...Object.fromEntries(theirs) },
    stored: Object.fromEntries(disputed.map((name) => [name, now[name] ?? null])),
  });
}
