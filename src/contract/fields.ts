import { z } from "zod";
import { EMPTY_FILE_MESSAGE, FILE_LIMITS, fileTooLargeMessage } from "./constants/files";
import { normalizeMobileNumber } from "./mobileNumber";
import { AMOUNT_TOO_LARGE_MESSAGE, isWithinAmountLimit, roundToPaise } from "./rupees";

/**
 * All schemas of the contract are built with these functions. No other file uses zod. Pass limits as arguments instead
 * of chaining zod's checks: a chained check returns a new schema, which is missing in `fieldsClearedWithNull`.
 */

const TYPE_NAMES: Record<string, string> = {
  array: "a list",
  boolean: "yes or no",
  object: "a record",
  string: "a text",
};
const FORMAT_NAMES: Record<string, string> = {
  email: "e-mail address",
  date: "date",
  datetime: "date and time",
};

/** The message that is shown beside a field with an invalid value. */
function validationMessage(issue: z.core.$ZodRawIssue): string {
  switch (issue.code) {
    case "too_big":
      if (issue.origin === "string") return `Use at most ${issue.maximum} characters.`;
      if (issue.origin === "array") return `Use at most ${issue.maximum} entries.`;
      return `This must be at most ${issue.maximum}.`;
    case "too_small":
      if (issue.origin === "string")
        return issue.minimum === 1 ? "Fill this in." : `Use at least ${issue.minimum} characters.`;
      if (issue.origin === "array")
        return issue.minimum === 1 ? "Fill this in." : `Use at least ${issue.minimum} entries.`;
      return `This must be ${issue.inclusive ? "at least" : "more than"} ${issue.minimum}.`;
    case "invalid_type":
      return issue.input === undefined
        ? "Fill this in."
        : `This must be ${TYPE_NAMES[issue.expected] ?? `a ${issue.expected}`}.`;
    case "invalid_value":
      return "Choose one of the values that are offered.";
    case "invalid_format":
      return FORMAT_NAMES[issue.format]
        ? `This isn't a valid ${FORMAT_NAMES[issue.format]}.`
        : "This has the wrong format.";
    case "invalid_union":
      // `makeFieldEditable` creates unions of the empty text and the field's own schema. The last message comes from
      // the field's own schema.
      return issue.errors.at(-1)?.[0]?.message ?? "This value isn't allowed here.";
    default:
      return "This value isn't allowed here.";
  }
}
z.config({ localeError: validationMessage });

/** Marks fields that an update clears with null. Texts are cleared with the empty text instead. */
declare const clearedWithNull: unique symbol;
type ClearedWithNull = { readonly [clearedWithNull]: true };

const fieldsClearedWithNull = new WeakSet<z.ZodType>();
/** Texts with a pattern or a minimum length. Only an update accepts the empty text for them, to clear the field. */
const fieldsRefusingEmptyText = new WeakSet<z.ZodType>();

const markClearedWithNull = <S extends z.ZodType>(schema: S): S & ClearedWithNull => {
  fieldsClearedWithNull.add(schema);
  return schema as S & ClearedWithNull;
};
const markRefusingEmptyText = <S extends z.ZodType>(schema: S): S => {
  fieldsRefusingEmptyText.add(schema);
  return schema;
};

export type Schema<Value = unknown> = z.ZodType<Value>;
export type Fields = z.ZodRawShape;
/** The type of a value before validation. */
export type InferInput<S> = z.input<S>;
/** The type of a validated value: defaults are filled in, and undeclared fields are removed. */
export type Infer<S> = z.output<S>;

interface Bounds {
  min?: number;
  max?: number;
}

const limitLength = (schema: z.ZodString, { min = 0, max }: Bounds): z.ZodString => {
  const withMin = min > 0 ? schema.min(min) : schema;
  const limited = max === undefined ? withMin : withMin.max(max);
  return min > 0 ? markRefusingEmptyText(limited) : limited;
};

// Texts

// Schemas are immutable, so simple fields share one. This avoids creating hundreds of them at every start.
const textSchema = z.string();
export const text = (bounds: Bounds = {}) => limitLength(textSchema, bounds);
export const trimmedText = (bounds: Bounds = {}) => limitLength(z.string().trim(), bounds);
export const textMatching = (pattern: RegExp, message?: string, bounds: Bounds = {}) =>
  markRefusingEmptyText(limitLength(z.string(), bounds).regex(pattern, message));
/** Trims the text and converts it to upper case before it checks the pattern. */
export const upperCaseText = (pattern: RegExp, message?: string) =>
  markRefusingEmptyText(z.string().trim().toUpperCase().regex(pattern, message));
/** Normalizes mobile numbers. Texts that aren't exactly one complete number stay as they were typed. */
export const mobile = (bounds: Bounds) =>
  limitLength(
    z.string().overwrite((typed) => normalizeMobileNumber(typed) ?? typed),
    bounds,
  );
/** What people enter if there is no GSTIN, such as "n/a", "nil" or "unregistered". */
const NO_GSTIN_PATTERN = /^(-+|n\W*a\W*|nil|no(t|ne)?\b\D*|ur[dp]|un\W*registered\D*)$/i;
/** Accepts mistyped GSTINs. Texts such as "n/a" become empty. */
export const gstin = () =>
  text({ max: 20 }).overwrite((typed) => (NO_GSTIN_PATTERN.test(typed.trim()) ? "" : typed));
/** The maximum length of the files in a schema, in base64 characters. */
const fileSizeLimits = new WeakMap<z.ZodType, number>();
/** The content of a file. Its characters aren't checked, because a pattern is too slow for megabytes of text. */
export const base64 = (maxLength: number) => {
  const bytes = markRefusingEmptyText(
    textSchema.min(1, EMPTY_FILE_MESSAGE).max(maxLength, fileTooLargeMessage(maxLength)),
  );
  fileSizeLimits.set(bytes, maxLength);
  return bytes;
};
/**
 * Marks a schema whose values can contain files although it doesn't declare any, such as a company's data with its
 * letterheads.
 */
export const markContainingFiles = <S extends Schema>(schema: S): S => {
  fileSizeLimits.set(schema as unknown as z.ZodType, Number.POSITIVE_INFINITY);
  return schema;
};
/**
 * The maximum length of all files in a schema, in base64 characters. The server uses it to limit the size of requests.
 */
export function maxFileCharacters(schema: Schema): number {
  if (schema instanceof z.ZodObject)
    return Object.values(schema.shape).reduce(
      (sum: number, field) => sum + maxFileCharacters(field as Schema),
      0,
    );
  // Lists of files have no limit of their own, because even a few files can be too large for one request.
  if (schema instanceof z.ZodArray)
    return maxFileCharacters(schema.element as Schema) && Number.POSITIVE_INFINITY;
  if (schema instanceof z.ZodOptional || schema instanceof z.ZodNullable || schema instanceof z.ZodDefault)
    return maxFileCharacters(schema.unwrap() as Schema);
  return fileSizeLimits.get(schema as z.ZodType) ?? 0;
}

/** A day that exists, such as "2026-02-28". */
export const date = () => markClearedWithNull(z.iso.date());
const DATE_PATTERN = /^\d{4}-\d{2}-\d{2}$/;
/** Checks only the format "YYYY-MM-DD", not whether the day exists. */
export const dateFormattedText = () => textMatching(DATE_PATTERN);
export const dateFormattedTextOrEmpty = () => textMatching(/^(\d{4}-\d{2}-\d{2})?$/);
/** Checks only the format "YYYY-MM", not whether the month exists. */
export const month = () => textMatching(/^\d{4}-\d{2}$/);
export const timeOfDay = () =>
  textMatching(/^([01]\d|2[0-3]):[0-5]\d(:[0-5]\d)?$/, "Use a 24-hour HH:MM time.");
/** A timestamp in UTC, such as "2026-07-01T09:30:00Z". */
export const timestamp = () => markClearedWithNull(z.iso.datetime());

// zod's own check refuses "FFFFFFFF-FFFF-FFFF-FFFF-FFFFFFFFFFFF" in upper case.
const UUID_PATTERN =
  /^([0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}|0{8}-0{4}-0{4}-0{4}-0{12}|f{8}-f{4}-f{4}-f{4}-f{12})$/i;
const uuidSchema = markClearedWithNull(z.string().regex(UUID_PATTERN, "This isn't a valid id."));
export const uuid = () => uuidSchema;
/** Checks the length first, because the pattern is too slow for millions of characters. */
export const email = (maxLength = 10_000) =>
  markClearedWithNull(z.string().max(maxLength, { abort: true }).email());

// Numbers and booleans

interface NumberBounds extends Bounds {
  /** Greater than 0. */
  positive?: boolean;
  /**
   * An amount of money. It is rounded to paise, so that totals match the amounts that users see. Don't set this for
   * unit prices.
   */
  rupees?: boolean;
}

const limitNumber = (schema: z.ZodNumber, { min, max, positive, rupees }: NumberBounds): z.ZodNumber => {
  let result = rupees
    ? schema.overwrite(roundToPaise).refine(isWithinAmountLimit, AMOUNT_TOO_LARGE_MESSAGE)
    : schema;
  if (positive) result = result.positive();
  if (min !== undefined) result = result.min(min);
  if (max !== undefined) result = result.max(max);
  return result;
};
// zod's own integer check refuses numbers above 2^53.
const integerSchema = () => z.number().refine(Number.isInteger, "This must be a whole number.");

export const number = (bounds: NumberBounds = {}) => markClearedWithNull(limitNumber(z.number(), bounds));
export const integer = (bounds: NumberBounds = {}) =>
  markClearedWithNull(limitNumber(integerSchema(), bounds));
const booleanSchema = z.boolean();
export const boolean = () => booleanSchema;

const convertToNumber = (value: unknown): unknown => {
  if (typeof value === "string" || typeof value === "boolean" || value === null) return Number(value);
  return value;
};
type NumberOrText = z.ZodType<number, number | string>;
/** Also accepts numbers as text, as forms and query strings send them. */
export const coercedNumber = (bounds: NumberBounds = {}) =>
  markClearedWithNull(
    z.preprocess(convertToNumber, limitNumber(z.number(), bounds)) as unknown as NumberOrText,
  );
export const coercedInteger = (bounds: NumberBounds = {}) =>
  markClearedWithNull(
    z.preprocess(convertToNumber, limitNumber(integerSchema(), bounds)) as unknown as NumberOrText,
  );

type BooleanOrText = z.ZodType<boolean, boolean | string>;
/** Converts values like JavaScript's `Boolean()`: even the text "false" becomes true. */
export const coercedBoolean = () =>
  z.preprocess(
    (value) => (value === undefined ? value : Boolean(value)),
    z.boolean(),
  ) as unknown as BooleanOrText;
/** A flag in a query string. Everything except true and "true" becomes false. */
export const queryFlag = () =>
  z.preprocess((value) => value === true || value === "true", z.boolean()) as unknown as BooleanOrText;

// Enums, literals and unions

export const oneOf = <const V extends readonly string[]>(values: V) => markClearedWithNull(z.enum(values));
export const literal = <const V extends string | number | boolean>(value: V) => z.literal(value);
/** An object that matches one of several schemas. The literal value in the field that `tag` names tells which one. */
export const taggedUnion = <
  const Tag extends string,
  const S extends readonly [z.core.$ZodTypeDiscriminable, ...z.core.$ZodTypeDiscriminable[]],
>(
  tag: Tag,
  ...schemas: S
) => z.discriminatedUnion(tag, schemas);

// Lists, maps and objects

/**
 * After this number of issues, the rest of a list or map isn't validated. No user reads more, and creating millions of
 * messages is slow.
 */
export const MAX_ISSUES = 100;

/** Validates each entry of a list or map with `schema`. Stops at `MAX_ISSUES`. */
function validateEntries(
  payload: z.core.ParsePayload,
  entries: Iterable<[string | number, unknown]>,
  schema: z.core.$ZodType,
  ctx: z.core.ParseContextInternal,
): z.core.ParsePayload {
  const checked = payload.value as Record<string | number, unknown>;
  for (const [key, entry] of entries) {
    const { value, issues } = schema._zod.run({ value: entry, issues: [] }, ctx) as z.core.ParsePayload;
    checked[key] = value;
    payload.issues.push(...z.core.util.prefixIssues(key, issues));
    if (payload.issues.length < MAX_ISSUES) continue;
    // Skips later checks such as `refine`, because only some of the entries were validated.
    payload.issues[0] = { ...payload.issues[0], continue: false };
    break;
  }
  return payload;
}

/**
 * Replaces zod's array schema, which validates all entries before it checks their number. That is slow for millions of
 * entries.
 */
const ListSchema = z.core.$constructor<
  z.ZodArray<Schema>,
  z.core.$ZodArrayDef<Schema> & { maxLength?: number }
>("List", (list, def) => {
  z.ZodArray.init(list, def);
  const { element, maxLength = Number.POSITIVE_INFINITY } = def;
  const parseWithZod = list._zod.parse;
  list._zod.parse = (payload, ctx) => {
    const input = payload.value;
    if (!Array.isArray(input)) return parseWithZod(payload, ctx);
    if (input.length > maxLength) {
      payload.issues.push({ code: "too_big", origin: "array", maximum: maxLength, input, inst: list });
      return payload;
    }
    payload.value = Array(input.length);
    return validateEntries(payload, input.entries(), element, ctx);
  };
});
/** `Object.entries()` takes three times as long for objects with many keys. */
function* iterateEntries(record: Record<string, unknown>): Generator<[string, unknown]> {
  for (const key in record) if (key !== "__proto__") yield [key, record[key]];
}
const MapSchema = z.core.$constructor<z.ZodRecord<z.ZodString, Schema>>("MapOf", (map, def) => {
  z.ZodRecord.init(map, def);
  const parseWithZod = map._zod.parse;
  map._zod.parse = (payload, ctx) => {
    const input = payload.value;
    if (!z.core.util.isPlainObject(input)) return parseWithZod(payload, ctx);
    payload.value = {};
    return validateEntries(payload, iterateEntries(input), def.valueType, ctx);
  };
});

export const listOf = <S extends Schema>(itemSchema: S, { min, max }: Bounds = {}): z.ZodArray<S> => {
  const list = new ListSchema({
    type: "array",
    element: itemSchema,
    maxLength: max,
  }) as unknown as z.ZodArray<S>;
  return min === undefined ? list : list.min(min);
};
export const pair = <A extends Schema, B extends Schema>(first: A, second: B) => z.tuple([first, second]);
export const mapOf = <S extends Schema>(valueSchema: S) =>
  new MapSchema({ type: "record", keyType: textSchema, valueType: valueSchema }) as unknown as z.ZodRecord<
    z.ZodString,
    S
  >;
const MAX_DEPTH = 100;
function isWithinDepth(value: unknown, maxDepth: number): boolean {
  if (typeof value !== "object" || value === null) return true;
  if (maxDepth === 0) return false;
  if (Array.isArray(value)) return value.every((inner) => isWithinDepth(inner, maxDepth - 1));
  for (const [, inner] of iterateEntries(value as Record<string, unknown>)) {
    if (!isWithinDepth(inner, maxDepth - 1)) return false;
  }
  return true;
}
/** Accepts any value, or none. The depth is limited, because reading deeply nested values can overflow the stack. */
export const anyValue = () =>
  z
    .unknown()
    .refine((value) => isWithinDepth(value, MAX_DEPTH), "This is nested too deeply.")
    .optional();
/** Removes fields that aren't declared. */
export const object = <F extends Fields>(fields: F) => z.object(fields);
/** Makes all fields of an object schema optional. Returns other schemas unchanged. */
export const withOptionalFields = (schema: Schema): Schema =>
  schema instanceof z.ZodObject ? schema.partial() : schema;
export const emptyOutputSchema = z.strictObject({});
export const objectFields = (schema: Schema): Readonly<Record<string, Schema>> =>
  schema instanceof z.ZodObject ? schema.shape : {};
/** For operations that need only the id of a record. */
export const idSchema = object({ id: uuid() });
/** The output of a list that isn't paginated. */
export const itemsSchema = <S extends Schema>(itemSchema: S) => object({ items: listOf(itemSchema) });

/**
 * The values that fields had when the user read the record, by field name. The server refuses the update if one of them
 * has changed since, because the update would undo another user's change. Without `madeOf`, nothing is compared.
 */
export const madeOf = () => mapOf(anyValue()).optional();

/** Replaces an invalid value with `fallback` instead of refusing it. */
export const withFallback = <S extends Schema>(schema: S, fallback: z.output<S>) =>
  schema.catch(fallback as never) as z.ZodCatch<S>;

// Files

/** A file to upload. The input also has the id of the record that the file belongs to. */
export const uploadFields = {
  fileName: text({ min: 1, max: 255 }),
  mimeType: text({ min: 1, max: 200 }),
  base64Data: base64(FILE_LIMITS.document),
};
/** A stored file, without its content. */
export const storedFileFields = {
  id: uuid(),
  originalName: text(),
  mimeType: text(),
  sizeBytes: integer(),
  createdAt: text(),
};
/** A file with its content. */
export const fileContentSchema = object({ originalName: text(), mimeType: text(), base64Data: text() });

// Updates

type Unwrapped<S> =
  S extends z.ZodDefault<infer Inner>
    ? Unwrapped<Inner>
    : S extends z.ZodOptional<infer Inner>
      ? Unwrapped<Inner>
      : S;
type IsOptional<S> =
  S extends z.ZodOptional<z.core.SomeType>
    ? true
    : S extends z.ZodDefault<infer Inner>
      ? IsOptional<Inner>
      : false;
type Editable<S> =
  IsOptional<S> extends true
    ? Unwrapped<S> extends infer Inner extends z.ZodType
      ? z.ZodOptional<Inner extends ClearedWithNull ? z.ZodNullable<Inner> : Inner>
      : never
    : Unwrapped<S> extends infer Inner extends z.ZodType
      ? z.ZodOptional<Inner>
      : never;
type EditableFields<F extends Fields> = { [K in keyof F]: Editable<F[K]> };

/**
 * Turns the fields of a record into those of an update. Missing fields stay as stored, even if they have a default.
 * Optional fields can be cleared: texts with the empty text, all others with null.
 */
export function editableFields<F extends Fields>(fields: F): EditableFields<F> {
  const entries = Object.entries(fields).map(([name, field]) => [
    name,
    makeFieldEditable(field as z.ZodType),
  ]);
  return Object.fromEntries(entries) as EditableFields<F>;
}

function makeFieldEditable(field: z.ZodType): z.ZodType {
  let bare = field;
  let optional = false;
  while (bare instanceof z.ZodOptional || bare instanceof z.ZodDefault) {
    optional ||= bare instanceof z.ZodOptional;
    bare = bare.unwrap() as z.ZodType;
  }
  if (optional && fieldsClearedWithNull.has(bare)) return bare.nullable().optional();
  if (optional && fieldsRefusingEmptyText.has(bare)) return z.union([z.literal(""), bare]).optional();
  return bare.optional();
}
