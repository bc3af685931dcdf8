import { expect, test } from "vitest";
import {
  applyTypedValues,
  docStats,
  duesFor,
  ledgerColumns,
  optionsOf,
  pruneHidden,
  rowStatus,
  runAutofill,
  validateEntry,
} from "./evaluation";
import type { RegisterDef, RegisterEntry, RulesContext } from "./model";

const ctx: RulesContext = { company: {}, all: () => [] };
const isBig = ({ size }: RegisterEntry) => size === "Big";
const DEF: RegisterDef = {
  key: "other",
  fields: [
    { k: "size", l: "Size", t: "select", o: ["Big", "Small"] },
    { k: "amount", l: "Amount", t: "money", col: true },
    { k: "reason", l: "Reason", t: "text", when: isBig, col: true, max: 5 },
    { k: "kept", l: "Kept", t: "text", when: isBig, keepHidden: true },
  ],
  docs: [
    { k: "form", l: "Form" },
    { k: "extra", l: "Extra", opt: true },
  ],
  due: [
    { f: "A-1", from: "date", days: 10, done: "filed" },
    { f: "B-2", from: "date", days: 10, done: "other" },
  ],
  checks: ({ finding }) => (finding ? [{ lv: finding as "bad" | "warn", m: "" }] : []),
};
const NOW = "2025-06-30";

test.each([
  ["2025-06-19", {}, "bad", "A-1, B-2 overdue"],
  ["2025-06-19", { finding: "bad", other: "2025-06-20" }, "bad", "A-1 overdue"],
  ["2025-06-20", { finding: "bad" }, "bad", "1 issue"],
  ["2025-06-20", {}, "warn", "A-1 due 30 Jun 2025"],
  ["2025-07-05", { finding: "warn" }, "warn", "A-1 due 15 Jul 2025"],
  ["2025-07-06", { finding: "warn" }, "warn", "1 check to review"],
  ["2025-07-06", {}, "warn", "1 doc missing"],
  ["2025-07-06", { files: 1 }, "mute", "A-1 by 16 Jul 2025"],
  ["", { files: 1 }, "ok", "Complete"],
])(
  "the status of an entry dated %s with %o is %s: %s",
  (date, { files = 0, ...entry }: RegisterEntry, tone, text) => {
    expect(rowStatus(DEF, { date, ...entry }, ctx, { form: Number(files) }, NOW)).toEqual({ tone, text });
  },
);

test("a form that is filed on the due date is in time, and a day later it is late", () => {
  const statesOf = (filed: string) =>
    duesFor(DEF, { date: "2025-06-01", filed, other: "soon" }, ctx, NOW).map(({ state }) => state);
  expect([statesOf("2025-06-11"), statesOf("2025-06-12")]).toEqual([
    ["done", "late"],
    ["late", "late"],
  ]);
});

test("optional documents don't count as required ones", () => {
  expect(docStats(DEF, {}, ctx, { extra: 2 })).toEqual({ have: 0, total: 1 });
});

test.each([
  [{ amount: "1,50,000" }, undefined],
  [{ amount: "lots" }, "Amount must be a number."],
  [{ size: "Big", reason: "too long" }, "Reason can be at most 5 characters."],
  [{ reason: "too long" }, undefined],
])("validating %o gives the message: %s", (entry, message) => {
  expect(validateEntry(DEF, entry, ctx)?.message).toBe(message);
});

test("empty values and those of hidden fields aren't saved, but values without a field are", () => {
  const entry = JSON.parse('{"id":"1","size":"Small","reason":"x","kept":"y","amount":"","__proto__":"z"}');
  expect(JSON.stringify(pruneHidden(DEF, entry, ctx))).toBe('{"size":"Small","kept":"y","__proto__":"z"}');
});

test("a select also offers a value that isn't an option any more, and a conditional column without values is left out", () => {
  expect(optionsOf(DEF.fields[0], { size: "Tiny" }, ctx)).toEqual(["Tiny", "Big", "Small"]);
  expect(ledgerColumns(DEF, [{ size: "Big" }]).map(({ k }) => k)).toEqual(["amount"]);
  expect(ledgerColumns(DEF, [{}, { reason: "x" }]).map(({ k }) => k)).toEqual(["amount", "reason"]);
});

test("autofill replaces a typed value only after the user has emptied the field", () => {
  const filling: RegisterDef = {
    ...DEF,
    autofill: (draft, _changed, { put, clear }) => (draft.size ? put("amount", 100) : clear("amount")),
  };
  const type = (draft: RegisterEntry, changed: string, auto: Iterable<string> = []) =>
    runAutofill(filling, draft, changed, { ctx, isNew: true, auto: new Set(auto), typed: true });

  const filled = type({ size: "Big" }, "size");
  expect([filled.draft.amount, [...filled.auto]]).toEqual(["100", ["amount"]]);
  expect(type({ ...filled.draft, size: "" }, "size", filled.auto).draft.amount).toBe("");
  const typed = type({ ...filled.draft, amount: "7" }, "amount", filled.auto);
  expect([typed.draft.amount, typed.auto.size]).toEqual(["7", 0]);
  expect(type({ ...typed.draft, size: "" }, "size").draft.amount).toBe("7");
  // An emptied field is filled in again only after another change, so that the user can type a new value.
  const emptied = type({ ...typed.draft, amount: "" }, "amount");
  expect(emptied.draft.amount).toBe("");
  expect(type(emptied.draft, "reason").draft.amount).toBe("100");
});

test("autofill sees all typed values, and ignores one that was changed back to the original value", () => {
  const filling: RegisterDef = {
    ...DEF,
    autofill: (draft, changed, { put }) => changed === "size" && put("amount", draft.reason ? 5 : 100),
  };
  const amountOf = (typed: RegisterEntry) =>
    applyTypedValues(filling, { draft: { id: "1", size: "Big" }, auto: new Set() }, typed, ctx).draft.amount;
  expect(amountOf({ size: "Small", reason: "x" })).toBe("5");
  expect(amountOf({ size: "Big", reason: "x" })).toBeUndefined();
  expect(amountOf({ size: "Small", amount: "" })).toBe("");
  expect(amountOf({ amount: "", size: "Small" })).toBe("100");
});
