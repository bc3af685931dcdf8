import { describe, expect, it, test } from "vitest";
import {
  anyValue,
  base64,
  capitals,
  coercedBoolean,
  coercedInteger,
  coercedNumber,
  date,
  dateShaped,
  dateShapedOrEmpty,
  editable,
  email,
  emptyOutputSchema,
  gstin,
  integer,
  listOf,
  mapOf,
  matching,
  mobile,
  month,
  number,
  object,
  oneOf,
  type Shape,
  text,
  timestamp,
  trimmed,
  trueFlag,
  uuid,
} from "./fields";

const fails = Symbol("fails");
const sent = (shape: Shape, value: unknown) => {
  const result = shape.safeParse(value);
  return result.success ? result.data : fails;
};
const unchanged = (...values: unknown[]) => values.map((value) => [value, value]);
const refused = (...values: unknown[]) => values.map((value) => [value, fails]);

const id = (version: string, variant = "8") => `0190a0b0-1234-${version}000-${variant}000-00000000000a`;

const cases: Record<string, [Shape, unknown[][]]> = {
  // "𝄞" counts two.
  text: [text({ min: 1, max: 3 }), [...unchanged(" a ", "a𝄞"), ...refused("", "abcd", "aa𝄞", 1, null)]],
  trimmed: [
    trimmed({ max: 3 }),
    [
      ["  abc ", "abc"],
      ["   ", ""],
      ["abcd", fails],
    ],
  ],
  capitals: [
    capitals(/^[A-Z]\d$/),
    [
      [" b2 ", "B2"],
      ["22", fails],
    ],
  ],
  matching: [matching(/^\d{6}$/), [...unchanged("000000"), ...refused("12345", "123 456", "123456\n")]],
  base64: [base64(11_000_000), [["", fails]]],
  date: [date(), [...unchanged("2024-02-29"), ...refused("2025-02-29", "2025-13-01", "2025-1-1", "")]],
  "date by its shape": [dateShaped(), [...unchanged("2025-02-30"), ...refused("30-02-2025", "")]],
  "date by its shape, or empty": [dateShapedOrEmpty(), [...unchanged("2025-02-30", ""), ...refused("2025")]],
  month: [month(), [...unchanged("2025-06"), ...refused("2025-6", "2025-06-01")]],
  timestamp: [
    timestamp(),
    [
      ...unchanged("2025-01-01T10:00Z", "2025-01-01T10:00:00Z", "2025-01-01T10:00:00.123456789Z"),
      ...refused("2025-01-01T10:00:00+05:30", "2025-01-01T10:00:00", "2025-01-01"),
    ],
  ],
  uuid: [
    uuid(),
    [
      ...unchanged(id("4"), id("7"), id("8", "b").toUpperCase()),
      ...unchanged("00000000-0000-0000-0000-000000000000", "FFFFFFFF-FFFF-FFFF-FFFF-FFFFFFFFFFFF"),
      ...refused(id("0"), id("9"), id("4", "c"), id("4").replaceAll("-", "")),
    ],
  ],
  email: [
    email(20),
    [
      ...unchanged("a.b@firm.co.in"),
      ...refused(`a@${"a.".repeat(3_000_000)}in`, "a@firm", "a@firm.c", "", "aaaaaaaaaaaaaa@firm.in"),
    ],
  ],
  number: [
    number({ min: 0 }),
    [...unchanged(0, 1.5), ...refused(-1, "1", Number.NaN, Number.POSITIVE_INFINITY)],
  ],
  "amount of money": [
    coercedNumber({ positive: true, rupees: true }),
    [[33.335, 33.34], ["1500.004", 1500], ...refused(0.004, 1e308)],
  ],
  integer: [integer({ positive: true }), [...unchanged(1, 2 ** 60), ...refused(0, 1.5, "1")]],
  "coerced number": [
    coercedNumber(),
    [
      ...unchanged(1.5),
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
      ...refused("abc", "1,000", "Infinity", undefined, [5], {}, new Date(0)),
    ],
  ],
  "coerced integer": [
    coercedInteger({ min: 1, max: 200 }),
    [[" 42 ", 42], ["1e2", 100], ["200", 200], ...refused("4.5", "", "201", [5])],
  ],
  "coerced boolean": [
    coercedBoolean(),
    [
      ["false", true],
      ["0", true],
      ["", false],
      [0, false],
      [null, false],
      [undefined, fails],
    ],
  ],
  "true-text flag": [
    trueFlag(),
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
  "one of": [oneOf(["Assignee", "Auditor"]), [...unchanged("Auditor"), ...refused("auditor", "Auditor ")]],
  "list of": [
    listOf(text(), { min: 1, max: 2 }),
    [...unchanged(["a", "b"]), ...refused([], ["a", "b", "c"], [1])],
  ],
  mobile: [
    mobile({ max: 20 }),
    [["(+91) 98765 - 43210 ", "+919876543210"], ...unchanged("022 2345 6789", ""), ["9".repeat(21), fails]],
  ],
  gstin: [
    gstin(),
    [
      ...["NA", "n. a.", "URP", "Unregistered dealer", "Not available", "-"].map((said) => [said, ""]),
      ...unchanged("27AAPFU0939F1Z", "No 27AAPFU0939F1ZV", "Nanda", ""),
      ...refused("Unregistered supplier"),
    ],
  ],
  "any value": [
    anyValue(),
    [...unchanged(undefined, null, "", [[1]]), ...refused(JSON.parse("[".repeat(1000) + "]".repeat(1000)))],
  ],
  "map of": [mapOf(anyValue()), [...unchanged({ "a.b": null, c: [1] }), ...refused([], "a")]],
  "empty object": [emptyOutputSchema, [...unchanged({}), ...refused({ a: 1 }, undefined, null)]],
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
      [{ q: null }, fails],
    ],
  ],
};

describe("the vocabulary", () => {
  it.each(Object.entries(cases))("%s", (_name, [shape, values]) => {
    expect(values.map(([value]) => sent(shape, value))).toStrictEqual(values.map(([, expected]) => expected));
  });
});

test("however much is wrong in a list or a map, only the beginning is looked at", () => {
  let looks = 0;
  const entry = object({ a: matching(/^1$/) }).refine(() => ++looks > 0);
  const wrong = Array(5000).fill({ a: "2" });
  const faultsIn = (shape: Shape, value: unknown) => shape.safeParse(value).error?.issues.length;
  // What looks at all entries sees no list that was checked in part.
  const unique = listOf(entry).refine((all) => all.every(({ a }) => a.length === 1));
  expect(faultsIn(unique, wrong)).toBe(100);
  expect(faultsIn(mapOf(entry), { ...wrong })).toBe(100);
  expect(faultsIn(object({ rows: listOf(listOf(entry)) }), { rows: Array(5000).fill(wrong) })).toBe(100);
  expect(faultsIn(listOf(entry, { max: 4999 }), wrong)).toBe(1);
  expect(looks).toBe(300);
});

describe("an update's fields", () => {
  const shape = object(
    editable({
      name: text({ min: 1 }),
      currency: text().default("Rupees"),
      fee: coercedNumber().optional(),
      email: email().optional(),
      startsOn: date(),
      endsOn: date().optional(),
      kind: oneOf(["a", "b"]).optional(),
      dueDay: dateShaped().optional(),
      mobile: text({ min: 6 }).optional(),
      verifiedAt: timestamp().nullable().optional(),
    }),
  );

  it("fill nothing in", () => {
    expect(sent(shape, { name: "A" })).toStrictEqual({ name: "A" });
  });

  it("empty what the record can do without: texts with the empty text, all else with null", () => {
    const emptied = {
      fee: null,
      email: null,
      endsOn: null,
      kind: null,
      dueDay: "",
      mobile: "",
      verifiedAt: null,
    };
    expect(sent(shape, emptied)).toStrictEqual(emptied);
  });

  it.each([{ name: "" }, { startsOn: null }, { currency: null }, { email: "" }, { mobile: "123" }])(
    "refuse %o",
    (fields) => {
      expect(sent(shape, fields)).toBe(fails);
    },
  );
});
