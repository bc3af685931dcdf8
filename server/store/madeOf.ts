import { isDeepStrictEqual } from "node:util";
import { fieldsIn, type Shape } from "@/contract/fields";
import { Refusal } from "./refusal";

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

/** Refuses an update of what was something else than it is by now. `stored` has it under the names of the update's fields. */
export function checkMadeOf(
  update: Shape,
  madeOf: Readonly<Record<string, unknown>> | undefined,
  stored: object,
): void {
  const fields = fieldsIn(update);
  for (const [name, value] of Object.entries(madeOf ?? {})) {
    const now = stored[name as keyof typeof stored];
    if (isDeepStrictEqual(asTaken(fields[name], value), asTaken(fields[name], now))) continue;
    const message = "A colleague has changed this meanwhile. Look at it again before you save.";
    throw new Refusal("conflict", message, { fieldErrors: { madeOf: [message] } });
  }
}
