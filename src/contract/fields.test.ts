import { describe, expect, it, test } from "vitest";
import {
  anyValue,
  base64,
  coercedBoolean,
  coercedInteger,
  coercedNumber,
  date,
  dateFormattedText,
  dateFormattedTextOrEmpty,
  editableFields,
  email,
  emptyOutputSchema,
  gstin,
  integer,
  listOf,
  mapOf,
  mobile,
  month,
  number,
  object,
  oneOf,
  queryFlag,
  type Schema,
  text,
  textMatching,
  timestamp,
  trimmedText,
  upperCaseText,
  uuid,
} from "./fields";

const REFUSED = Symbol("refused");
const parseValue = (schema: Schema, value: unknown) => {
  const result = schema.safeParse(value);
  return result.success ? result.data : REFUSED;
};
const unchangedValues = (...values: unknown[]) => values.map((value) => [value, value]);
const refusedValues = (...values: unknown[]) => values.map((value) => [value, REFUSED]);

const uuidOfVersion = (version: string, variant = "8") =>
  `0190a0b0-1234-${version}000-${variant}000-00000000000a`;

const casesBySchema: Record<string, [Schema, unknown[][]]> = {
  // "𝄞" counts as two characters.
  text: [
    text({ min: 1, max: 3 }),
    [...unchangedValues(" a ", "a𝄞"), ...refusedValues("", "abcd", "aa𝄞", 1, null)],
  ],
  "trimmed text": [
    trimmedText({ max: 3 }),
    [
      ["  abc ", "abc"],
      ["   ", ""],
      ["abcd", REFUSED],
    ],
  ],
  "upper-case text": [
    upperCaseText(/^[A-Z]\d$/),
    [
      [" b2 ", "B2"],
      ["22", REFUSED],
    ],
  ],
  "text matching a pattern": [
    textMatching(/^\d{6}$/),
    [...unchangedValues("000000"), ...refusedValues("12345", "123 456", "123456\n")],
  ],
  base64: [base64(11_000_000), [["", REFUSED]]],
  date: [
    date(),
    [...unchangedValues("2024-02-29"), ...refusedValues("2025-02-29", "2025-13-01", "2025-1-1", "")],
  ],
  "date-like text": [
    dateFormattedText(),
    [...unchangedValues("2025-02-30"), ...refusedValues("30-02-2025", "")],
  ],
  "date-like text, or empty": [
    dateFormattedTextOrEmpty(),
    [...unchangedValues("2025-02-30", ""), ...refusedValues("2025")],
  ],
  month: [month(), [...unchangedValues("2025-06"), ...refusedValues("2025-6", "2025-06-01")]],
  timestamp: [
    timestamp(),
    [
      ...unchangedValues("2025-01-01T10:00Z", "2025-01-01T10:00:00Z", "2025-01-01T10:00:00.123456789Z"),
      ...refusedValues("2025-01-01T10:00:00+05:30", "2025-01-01T10:00:00", "2025-01-01"),
    ],
  ],
  uuid: [
    uuid(),
    [
      ...unchangedValues(uuidOfVersion("4"), uuidOfVersion("7"), uuidOfVersion("8", "b").toUpperCase()),
      ...unchangedValues("00000000-0000-0000-0000-000000000000", "FFFFFFFF-FFFF-FFFF-FFFF-FFFFFFFFFFFF"),
      ...refusedValues(
        uuidOfVersion("0"),
        uuidOfVersion("9"),
        uuidOfVersion("4", "c"),
        uuidOfVersion("4").replaceAll("-", ""),
      ),
    ],
  ],
  email: [
    email(20),
    [
      ...unchangedValues("a.b@firm.co.in"),
      ...refusedValues(`a@${"a.".repeat(3_000_000)}in`, "a@firm", "a@firm.c", "", "aaaaaaaaaaaaaa@firm.in"),
    ],
  ],
  number: [
    number({ min: 0 }),
    [...unchangedValues(0, 1.5), ...refusedValues(-1, "1", Number.NaN, Number.POSITIVE_INFINITY)],
  ],
  "amount of money": [
    coercedNumber({ positive: true, rupees: true }),
    [[33.335, 33.34], ["1500.004", 1500], ...refusedValues(0.004, 1e308)],
  ],
  integer: [integer({ positive: true }), [...unchangedValues(1, 2 ** 60), ...refusedValues(0, 1.5, "1")]],
  "coerced number": [
    coercedNumber(),
    [
      ...unchangedValues(1.5),
      ...[
        [" 4.5 ", 4.5],
        ["1e2", 100],
        ["0x10", 16],
        ["", 0],
        ["  ", 0],
        [true, 1],
        [false, 0],
        [null, 0],
      ],
      ...refusedValues("abc", "1,000", "Infinity", undefined, [5], {}, new Date(0)),
    ],
  ],
  "coerced integer": [
    coercedInteger({ min: 1, max: 200 }),
    [[" 42 ", 42], ["1e2", 100], ["200", 200], ...refusedValues("4.5", "", "201", [5])],
  ],
  "coerced boolean": [
    coercedBoolean(),
    [
      ["false", true],
      ["0", true],
      ["", false],
      [0, false],
      [null, false],
      [undefined, REFUSED],
    ],
  ],
  "query flag": [
    queryFlag(),
    [
      ["true", true],
      [true, true],
      ["false", false],
      ["TRUE", false],
      [1, false],
      [null, false],
      [undefined, false],
    ],
  ],
  "one of": [
    oneOf(["Assignee", "Auditor"]),
    [...unchangedValues("Auditor"), ...refusedValues("auditor", "Auditor ")],
  ],
  "list of": [
    listOf(text(), { min: 1, max: 2 }),
    [...unchangedValues(["a", "b"]), ...refusedValues([], ["a", "b", "c"], [1])],
  ],
  mobile: [
    mobile({ max: 20 }),
    [
      ["(+91) 98765 - 43210 ", "+919876543210"],
      ...unchangedValues("022 2345 6789", ""),
      ["9".repeat(21), REFUSED],
    ],
  ],
  gstin: [
    gstin(),
    [
      ...["NA", "n. a.", "URP", "Unregistered dealer", "Not available", "-"].map((typed) => [typed, ""]),
      ...unchangedValues("27AAPFU0939F1Z", "No 27AAPFU0939F1ZV", "Nanda", ""),
      ...refusedValues("Unregistered supplier"),
    ],
  ],
  "any value": [
    anyValue(),
    [
      ...unchangedValues(undefined, null, "", [[1]]),
      ...refusedValues(JSON.parse("[".repeat(1000) + "]".repeat(1000))),
    ],
  ],
  "map of": [mapOf(anyValue()), [...unchangedValues({ "a.b": null, c: [1] }), ...refusedValues([], "a")]],
  "empty object": [emptyOutputSchema, [...unchangedValues({}), ...refusedValues({ a: 1 }, undefined, null)]],
  object: [
    object({
      limit: coercedInteger().default(50),
      q: text().optional(),
      in: object({ a: text() }).optional(),
    }),
    [
      [{}, { limit: 50 }],
      [
        { other: 1, in: { a: "", b: "" } },
        { limit: 50, in: { a: "" } },
      ],
      [{ q: null }, REFUSED],
    ],
  ],
};

describe("schemas accept, convert or refuse values", () => {
  it.each(Object.entries(casesBySchema))("%s", (_name, [schema, values]) => {
    expect(values.map(([value]) => parseValue(schema, value))).toStrictEqual(
      values.map(([, expected]) => expected),
    );
  });
});

test("the validation of lists and maps stops after 100 issues", () => {
  let validatedEntries = 0;
  const entry = object({ a: textMatching(/^1$/) }).refine(() => ++validatedEntries > 0);
  const invalidEntries = Array(5000).fill({ a: "2" });
  const countIssues = (schema: Schema, value: unknown) => schema.safeParse(value).error?.issues.length;
  // `refine` must not run if only a part of the list was validated.
  const unique = listOf(entry).refine((all) => all.every(({ a }) => a.length === 1));
  expect(countIssues(unique, invalidEntries)).toBe(100);
  expect(countIssues(mapOf(entry), { ...invalidEntries })).toBe(100);
  expect(
    countIssues(object({ rows: listOf(listOf(entry)) }), { rows: Array(5000).fill(invalidEntries) }),
  ).toBe(100);
  expect(countIssues(listOf(entry, { max: 4999 }), invalidEntries)).toBe(1);
  expect(validatedEntries).toBe(300);
});

describe("the fields of an update", () => {
  const schema = object(
    editableFields({
      name: text({ min: 1 }),
      currency: text().default("Rupees"),
      fee: coercedNumber().optional(),
      email: email().optional(),
      startsOn: date(),
      endsOn: date().optional(),
      kind: oneOf(["a", "b"]).optional(),
      dueDay: dateFormattedText().optional(),
      mobile: text({ min: 6 }).optional(),
      verifiedAt: timestamp().nullable().optional(),
    }),
  );

  it("have no defaults", () => {
    expect(parseValue(schema, { name: "A" })).toStrictEqual({ name: "A" });
  });

  it("clear optional fields: texts with the empty text, all others with null", () => {
    const cleared = {
      fee: null,
      email: null,
      endsOn: null,
      kind: null,
      dueDay: "",
      mobile: "",
      verifiedAt: null,
    };
    expect(parseValue(schema, cleared)).toStrictEqual(cleared);
  });

  it.each([{ name: "" }, { startsOn: null }, { currency: null }, { email: "" }, { mobile: "123" }])(
    "refuse %o",
    (fields) => {
      expect(parseValue(schema, fields)).toBe(REFUSED);
    },
  );
});
