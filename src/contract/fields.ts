import { z } from "zod";
import { EMPTY_FILE, FILE_LIMITS, tooLarge } from "./choices/files";
import { mobileNumberIn } from "./mobileNumber";
import { isMoney, NO_MONEY, toPaisa } from "./rupees";

/**
 * The vocabulary in which every shape of the contract is written, and the only file that knows the validator.
 * Bounds are arguments, never chained: the functions below remember how a field is emptied, and a chained
 * check would lose that.
 */

const KINDS: Record<string, string> = {
  array: "a list",
  boolean: "yes or no",
  object: "a record",
  string: "a text",
};
const FORMATS: Record<string, string> = { email: "e-mail address", date: "date", datetime: "point in time" };

/** What a person reads beside a field whose value is refused. */
function refusalOf(issue: z.core.$ZodRawIssue): string {
  switch (issue.code) {
    case "too_big":
      if (issue.origin === "string") return `Use at most ${issue.maximum} characters.`;
      if (issue.origin === "array") return `Use at most ${issue.maximum} entries.`;
      return `${issue.maximum} is the most that goes here.`;
    case "too_small":
      if (issue.origin === "string")
        return issue.minimum === 1 ? "Fill this in." : `Use at least ${issue.minimum} characters.`;
      if (issue.origin === "array")
        return issue.minimum === 1 ? "Fill this in." : `Use at least ${issue.minimum} entries.`;
      return `This must be ${issue.inclusive ? "at least" : "more than"} ${issue.minimum}.`;
    case "invalid_type":
      return issue.input === undefined
        ? "Fill this in."
        : `This must be ${KINDS[issue.expected] ?? `a ${issue.expected}`}.`;
    case "invalid_value":
      return "Choose one of the values that are offered.";
    case "invalid_format":
      return FORMATS[issue.format]
        ? `This is no valid ${FORMATS[issue.format]}.`
        : "This isn't written the way it should be.";
    case "invalid_union":
      // A field that may also be emptied: the last of its two shapes is the filled one.
      return issue.errors.at(-1)?.[0]?.message ?? "This value doesn't fit here.";
    default:
      return "This value doesn't fit here.";
  }
}
z.config({ localeError: refusalOf });

/** Marks a field that an update empties with null. Texts are emptied with the empty text instead. */
declare const emptiedByNull: unique symbol;
type EmptiedByNull = { readonly [emptiedByNull]: true };

const emptiedByNullFields = new WeakSet<z.ZodType>();
/** Texts that refuse the empty text (a least length, a pattern) where they are set, and take it where they are emptied. */
const refusesEmptyText = new WeakSet<z.ZodType>();

const clearable = <S extends z.ZodType>(schema: S): S & EmptiedByNull => {
  emptiedByNullFields.add(schema);
  return schema as S & EmptiedByNull;
};
const filled = <S extends z.ZodType>(schema: S): S => {
  refusesEmptyText.add(schema);
  return schema;
};

export type Shape<Value = unknown> = z.ZodType<Value>;
export type Fields = z.ZodRawShape;
/** What a caller may hand in. */
export type Sent<S> = z.input<S>;
/** What is left after validation: defaults filled in, undeclared keys dropped. */
export type Read<S> = z.output<S>;

interface Bounds {
  min?: number;
  max?: number;
}

const bounded = (schema: z.ZodString, { min = 0, max }: Bounds): z.ZodString => {
  const least = min > 0 ? schema.min(min) : schema;
  const whole = max === undefined ? least : least.max(max);
  return min > 0 ? filled(whole) : whole;
};

// Texts

// Shapes never change. Fields of the plainest types share one, which spares each start hundreds of them.
const anyText = z.string();
export const text = (bounds: Bounds = {}) => bounded(anyText, bounds);
export const trimmed = (bounds: Bounds = {}) => bounded(z.string().trim(), bounds);
export const matching = (pattern: RegExp, message?: string, bounds: Bounds = {}) =>
  filled(bounded(z.string(), bounds).regex(pattern, message));
/** Trimmed, then put into capitals, then checked. */
export const capitals = (pattern: RegExp, message?: string) =>
  filled(z.string().trim().toUpperCase().regex(pattern, message));
/** A mobile number in its one form. What isn't a whole number, such as two of them, stays as it was typed. */
export const mobile = (bounds: Bounds) =>
  bounded(
    z.string().overwrite((typed) => mobileNumberIn(typed) ?? typed),
    bounds,
  );
/** What people write where there is no GSTIN. */
const NO_GSTIN = /^(-+|n\W*a\W*|nil|no(t|ne)?\b\D*|ur[dp]|un\W*registered\D*)$/i;
/** A GSTIN, also a mistyped one. */
export const gstin = () => text({ max: 20 }).overwrite((typed) => (NO_GSTIN.test(typed.trim()) ? "" : typed));
/** How much the files in a shape may take. */
const filesRoom = new WeakMap<z.ZodType, number>();
/** A file's bytes. Its alphabet stays unchecked: no pattern may run over megabytes. */
export const base64 = (max: number) => {
  const bytes = filled(anyText.min(1, EMPTY_FILE).max(max, tooLarge(max)));
  filesRoom.set(bytes, max);
  return bytes;
};
/** A value that files stand in, such as a company's letterheads, though its shape doesn't say so. */
export const holdingFiles = <S extends Shape>(shape: S): S => {
  filesRoom.set(shape as unknown as z.ZodType, Number.POSITIVE_INFINITY);
  return shape;
};
/** How many characters of files travel in a shape at most. Only they make a request large. */
export function filesRoomIn(shape: Shape): number {
  if (shape instanceof z.ZodObject)
    return Object.values(shape.shape).reduce((sum: number, field) => sum + filesRoomIn(field as Shape), 0);
  // No list of files is so short that all of them would fit into one request.
  if (shape instanceof z.ZodArray) return filesRoomIn(shape.element as Shape) && Number.POSITIVE_INFINITY;
  if (shape instanceof z.ZodOptional || shape instanceof z.ZodNullable || shape instanceof z.ZodDefault)
    return filesRoomIn(shape.unwrap() as Shape);
  return filesRoom.get(shape as z.ZodType) ?? 0;
}

/** "YYYY-MM-DD", a day of the calendar. */
export const date = () => clearable(z.iso.date());
const DATE_SHAPE = /^\d{4}-\d{2}-\d{2}$/;
/** "YYYY-MM-DD" by its shape alone. */
export const dateShaped = () => matching(DATE_SHAPE);
export const dateShapedOrEmpty = () => matching(/^(\d{4}-\d{2}-\d{2})?$/);
/** "YYYY-MM" by its shape alone. */
export const month = () => matching(/^\d{4}-\d{2}$/);
export const timeOfDay = () => matching(/^([01]\d|2[0-3]):[0-5]\d(:[0-5]\d)?$/, "Use a 24-hour HH:MM time.");
/** An instant in UTC, ending in "Z". */
export const timestamp = () => clearable(z.iso.datetime());

// The validator's own check refuses the all-"F" id in capitals.
const UUID =
  /^([0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}|0{8}-0{4}-0{4}-0{4}-0{12}|f{8}-f{4}-f{4}-f{4}-f{12})$/i;
const anyUuid = clearable(z.string().regex(UUID, "This is no valid id."));
export const uuid = () => anyUuid;
/** Its length comes first: a few million letters are more than its pattern can be held against. */
export const email = (max = 10_000) => clearable(z.string().max(max, { abort: true }).email());

// Numbers and flags

interface NumberBounds extends Bounds {
  /** Greater than 0. */
  positive?: boolean;
  /** An amount of money, which is rounded: what is added up is then what was shown. Unit prices may be finer. */
  rupees?: boolean;
}

const boundedNumber = (schema: z.ZodNumber, { min, max, positive, rupees }: NumberBounds): z.ZodNumber => {
  let result = rupees ? schema.overwrite(toPaisa).refine(isMoney, NO_MONEY) : schema;
  if (positive) result = result.positive();
  if (min !== undefined) result = result.min(min);
  if (max !== undefined) result = result.max(max);
  return result;
};
// The validator's own whole numbers end at 2^53.
const wholeNumber = () => z.number().refine(Number.isInteger, "This must be a whole number.");

export const number = (bounds: NumberBounds = {}) => clearable(boundedNumber(z.number(), bounds));
export const integer = (bounds: NumberBounds = {}) => clearable(boundedNumber(wholeNumber(), bounds));
const anyBoolean = z.boolean();
export const boolean = () => anyBoolean;

const asNumber = (value: unknown): unknown => {
  if (typeof value === "string" || typeof value === "boolean" || value === null) return Number(value);
  return value;
};
type NumberOrText = z.ZodType<number, number | string>;
/** A number that forms and query strings may send as text. */
export const coercedNumber = (bounds: NumberBounds = {}) =>
  clearable(z.preprocess(asNumber, boundedNumber(z.number(), bounds)) as unknown as NumberOrText);
export const coercedInteger = (bounds: NumberBounds = {}) =>
  clearable(z.preprocess(asNumber, boundedNumber(wholeNumber(), bounds)) as unknown as NumberOrText);

type BooleanOrText = z.ZodType<boolean, boolean | string>;
/** True for everything that counts as true in JavaScript, the text "false" included. */
export const coercedBoolean = () =>
  z.preprocess(
    (value) => (value === undefined ? value : Boolean(value)),
    z.boolean(),
  ) as unknown as BooleanOrText;
/** A query's flag: true for true and "true", false for anything else. */
export const trueFlag = () =>
  z.preprocess((value) => value === true || value === "true", z.boolean()) as unknown as BooleanOrText;

// Choices

export const oneOf = <const V extends readonly string[]>(values: V) => clearable(z.enum(values));
export const fixed = <const V extends string | number | boolean>(value: V) => z.literal(value);
/** One of several records, told apart by the fixed value in `tag`. */
export const tagged = <
  const Tag extends string,
  const S extends readonly [z.core.$ZodTypeDiscriminable, ...z.core.$ZodTypeDiscriminable[]],
>(
  tag: Tag,
  ...shapes: S
) => z.discriminatedUnion(tag, shapes);

// Compounds

/** Nobody reads more sentences than these, and each takes its time. */
export const MOST_FAULTS = 100;

/** Checks one entry after another, until enough of them are wrong. */
function checkEach(
  payload: z.core.ParsePayload,
  entries: Iterable<[string | number, unknown]>,
  shape: z.core.$ZodType,
  ctx: z.core.ParseContextInternal,
): z.core.ParsePayload {
  const checked = payload.value as Record<string | number, unknown>;
  for (const [key, entry] of entries) {
    const { value, issues } = shape._zod.run({ value: entry, issues: [] }, ctx) as z.core.ParsePayload;
    checked[key] = value;
    payload.issues.push(...z.core.util.prefixIssues(key, issues));
    if (payload.issues.length < MOST_FAULTS) continue;
    // No further check looks at what is checked in part.
    payload.issues[0] = { ...payload.issues[0], continue: false };
    break;
  }
  return payload;
}

/** The validator's own lists and maps look at millions of entries, with a sentence for each, before they count them. */
const List = z.core.$constructor<z.ZodArray<Shape>, z.core.$ZodArrayDef<Shape> & { most?: number }>(
  "List",
  (list, def) => {
    z.ZodArray.init(list, def);
    const { element, most = Number.POSITIVE_INFINITY } = def;
    const refuse = list._zod.parse;
    list._zod.parse = (payload, ctx) => {
      const input = payload.value;
      if (!Array.isArray(input)) return refuse(payload, ctx);
      if (input.length > most) {
        payload.issues.push({ code: "too_big", origin: "array", maximum: most, input, inst: list });
        return payload;
      }
      payload.value = Array(input.length);
      return checkEach(payload, input.entries(), element, ctx);
    };
  },
);
/** What JavaScript has for it takes three times as long with many keys. */
function* entriesOf(record: Record<string, unknown>): Generator<[string, unknown]> {
  for (const key in record) if (key !== "__proto__") yield [key, record[key]];
}
const MapOf = z.core.$constructor<z.ZodRecord<z.ZodString, Shape>>("MapOf", (map, def) => {
  z.ZodRecord.init(map, def);
  const refuse = map._zod.parse;
  map._zod.parse = (payload, ctx) => {
    const input = payload.value;
    if (!z.core.util.isPlainObject(input)) return refuse(payload, ctx);
    payload.value = {};
    return checkEach(payload, entriesOf(input), def.valueType, ctx);
  };
});

export const listOf = <S extends Shape>(item: S, { min, max }: Bounds = {}): z.ZodArray<S> => {
  const list = new List({ type: "array", element: item, most: max }) as unknown as z.ZodArray<S>;
  return min === undefined ? list : list.min(min);
};
export const pair = <A extends Shape, B extends Shape>(first: A, second: B) => z.tuple([first, second]);
export const mapOf = <S extends Shape>(value: S) =>
  new MapOf({ type: "record", keyType: anyText, valueType: value }) as unknown as z.ZodRecord<z.ZodString, S>;
const MOST_LEVELS = 100;
function hasLevels(value: unknown, most: number): boolean {
  if (typeof value !== "object" || value === null) return true;
  if (most === 0) return false;
  if (Array.isArray(value)) return value.every((inner) => hasLevels(inner, most - 1));
  for (const [, inner] of entriesOf(value as Record<string, unknown>)) {
    if (!hasLevels(inner, most - 1)) return false;
  }
  return true;
}
/** Anything, also nothing at all. Nothing else can be nested without end, and what reads it would give up somewhere. */
export const anyValue = () =>
  z
    .unknown()
    .refine((value) => hasLevels(value, MOST_LEVELS), "This is nested too deeply.")
    .optional();
/** A record. Keys it doesn't declare are dropped. */
export const object = <F extends Fields>(fields: F) => z.object(fields);
/** The same record, of which any field may be missing. Anything but a record stays as it is. */
export const inParts = (shape: Shape): Shape => (shape instanceof z.ZodObject ? shape.partial() : shape);
export const emptyOutputSchema = z.strictObject({});
/** The fields that a record declares. */
export const fieldsIn = (shape: Shape): Readonly<Record<string, Shape>> =>
  shape instanceof z.ZodObject ? shape.shape : {};
/** Names one record: all that reading or deleting it takes. */
export const idSchema = object({ id: uuid() });
/** The answer of a list without pages. */
export const itemsOf = <S extends Shape>(item: S) => object({ items: listOf(item) });

/**
 * What an update was made of, by the names of its fields: what each held when it was read. The server refuses the update
 * when one of them holds something else by now, since it would undo what somebody else has changed. Whoever leaves it
 * out replaces whatever is there.
 */
export const madeOf = () => mapOf(anyValue()).optional();

/** What stands in a value of any kind, as far as it fits: another value takes the place of one that doesn't. */
export const asFarAsFits = <S extends Shape>(shape: S, otherwise: z.output<S>) =>
  shape.catch(otherwise as never) as z.ZodCatch<S>;

// Files

/** A file on its way to the server, beside the id of what it belongs to. */
export const uploadFields = {
  fileName: text({ min: 1, max: 255 }),
  mimeType: text({ min: 1, max: 200 }),
  base64Data: base64(FILE_LIMITS.document),
};
/** A file as lists name it. */
export const storedFileFields = {
  id: uuid(),
  originalName: text(),
  mimeType: text(),
  sizeBytes: integer(),
  createdAt: text(),
};
/** A whole file as the server hands it out. */
export const fileContentSchema = object({ originalName: text(), mimeType: text(), base64Data: text() });

// Updates

type Bare<S> =
  S extends z.ZodDefault<infer Inner> ? Bare<Inner> : S extends z.ZodOptional<infer Inner> ? Bare<Inner> : S;
type IsOptional<S> =
  S extends z.ZodOptional<z.core.SomeType>
    ? true
    : S extends z.ZodDefault<infer Inner>
      ? IsOptional<Inner>
      : false;
type Editable<S> =
  IsOptional<S> extends true
    ? Bare<S> extends infer Inner extends z.ZodType
      ? z.ZodOptional<Inner extends EmptiedByNull ? z.ZodNullable<Inner> : Inner>
      : never
    : Bare<S> extends infer Inner extends z.ZodType
      ? z.ZodOptional<Inner>
      : never;
type EditableFields<F extends Fields> = { [K in keyof F]: Editable<F[K]> };

/**
 * The fields of a record as an update sends them: each may be left out, and then stays as stored, whatever
 * default it has on creation. What the record may do without can be emptied: texts with the empty text,
 * everything else with null.
 */
export function editable<F extends Fields>(fields: F): EditableFields<F> {
  const entries = Object.entries(fields).map(([name, field]) => [name, editableField(field as z.ZodType)]);
  return Object.fromEntries(entries) as EditableFields<F>;
}

function editableField(field: z.ZodType): z.ZodType {
  let bare = field;
  let optional = false;
  while (bare instanceof z.ZodOptional || bare instanceof z.ZodDefault) {
    optional ||= bare instanceof z.ZodOptional;
    bare = bare.unwrap() as z.ZodType;
  }
  if (optional && emptiedByNullFields.has(bare)) return bare.nullable().optional();
  if (optional && refusesEmptyText.has(bare)) return z.union([z.literal(""), bare]).optional();
  return bare.optional();
}
