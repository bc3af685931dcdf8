import { isDeepStrictEqual } from "node:util";
import { objectFields, type Schema } from "@/contract/fields";
import { otherValueMessage } from "@/rules/changes/otherValueMessage";
import { Refusal } from "./refusal";

type Values = Readonly<Record<string, unknown>>;

const isBlank = (value: unknown) => value === undefined || value === null || value === "";

/**
 * Brings a value into the form in which an update contains it, so that it can be compared: without fields that are only
 * stored, without empty fields, and without spaces around texts.
 */
function normalizeForComparison(fieldSchema: Schema | undefined, value: unknown): unknown {
  const parsed = fieldSchema?.safeParse(value);
  const text = JSON.stringify([parsed?.success ? parsed.data : value], (_name, inner) => {
    const part = typeof inner === "string" ? inner.trim() : inner;
    return isBlank(part) ? undefined : part;
  });
  return JSON.parse(text);
}

/**
 * Refuses an update if another user has changed the same fields since this user read them. The error contains the
 * stored values.
 *
 * `madeOf` contains the values that the user read, and `stored` the current ones, under the names of the update's
 * fields. It is no conflict if a field already has its new value: the update was saved before, but its answer got lost.
 */
export function checkEditConflict(
  update: Schema,
  madeOf: Values = {},
  stored: object,
  newValues: Values = madeOf,
): void {
  const fields = objectFields(update);
  const storedValues = stored as Values;
  const isStored = (name: string, value: unknown) =>
    isDeepStrictEqual(
      normalizeForComparison(fields[name], value),
      normalizeForComparison(fields[name], storedValues[name]),
    );
  // Only fields of the update are compared. The record may contain others that the error must not reveal, such as an
  // encrypted password.
  const conflictingFields = Object.keys(fields).filter(
    (name) =>
      name in madeOf &&
      ![madeOf, newValues].some((values) => values[name] !== undefined && isStored(name, values[name])),
  );
  if (conflictingFields.length === 0) return;
  const message = "A colleague has changed this since you opened it. Check the changes before you save.";
  const otherValues = conflictingFields.map((name) => [name, [otherValueMessage(storedValues[name])]]);
  throw new Refusal("conflict", message, {
    fieldErrors: { madeOf: [message], ...Object.fromEntries(otherValues) },
    stored: Object.fromEntries(conflictingFields.map((name) => [name, storedValues[name] ?? null])),
  });
}
