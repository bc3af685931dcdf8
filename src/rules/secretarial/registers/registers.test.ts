import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { duesFor, pruneHidden, rowStatus } from "@/rules/secretarial/common/evaluation";
import type { RegisterEntry } from "@/rules/secretarial/common/model";
import { companyChecks, navFlags } from "@/rules/secretarial/companyFindings";
import {
  companyFindings,
  createRulesContext,
  draftAfterTyping,
  entryFindings,
} from "@/rules/secretarial/testing";
import { AOA } from "./aoa";
import { CHARGES, chargesNow, openChargesTotal } from "./charges";
import { DEMAT } from "./demat";
import { boardNow, directorsNow } from "./directorsNow";
import { formerName, moaNow } from "./moaPosition";
import { roAddressOn } from "./ro";
import { SBO } from "./sbo";

const NOW = "2025-08-20";
beforeEach(() => {
  vi.setSystemTime(new Date(`${NOW}T12:00:00`));
});
afterEach(() => vi.useRealTimers());

const COMPANY = { incDate: "2022-05-10", name: "Silk House" };

test("events of the incorporation get the date of incorporation, unless the user has typed another one", () => {
  const ctx = createRulesContext({}, COMPANY);
  expect(draftAfterTyping("aoa", { event: "Incorporation" }, ctx).date).toBe("2022-05-10");
  expect(draftAfterTyping("aoa", { event: "Incorporation", reason: "", date: "2022-05-11" }, ctx).date).toBe(
    "2022-05-11",
  );
  const changed = draftAfterTyping("directors", { event: "At the time of incorporation" }, ctx);
  expect(changed).toMatchObject({ date: "2022-05-10", dir12Req: "No" });
});

test.each([
  ["2025-07-21", "MGT-14 due 20 Aug 2025"],
  ["2025-07-06", "MGT-14 overdue"],
])("the status of an amendment of the articles that was resolved on %s is: %s", (resDate, text) => {
  expect(rowStatus(AOA, { event: "Amendment", resDate }, createRulesContext({}), {}, NOW).text).toBe(text);
});

const created = {
  event: "Creation",
  chargeId: "C-1",
  date: "2025-01-10",
  holder: "Canara Bank",
  amount: "25,00,000",
};
test("modifications update a charge, and a satisfied charge isn't open any more", () => {
  const modified = { event: "Modification", chargeId: " C-1 ", date: "2025-03-01", amount: "30,00,000" };
  const other = { ...created, chargeId: "C-2", amount: "1,00,000" };
  const charges: RegisterEntry[] = [modified, created, other];
  const ctx = createRulesContext({ charges });
  expect(chargesNow(ctx)[0]).toMatchObject({
    holder: "Canara Bank",
    amount: "30,00,000",
    modified: "2025-03-01",
  });
  expect(openChargesTotal(ctx)).toBe(3_100_000);
  expect(draftAfterTyping("charges", { chargeId: "C-1", event: "Satisfaction" }, ctx)).toEqual({
    chargeId: "C-1",
    event: "Satisfaction",
    holder: "Canara Bank",
  });
  const satisfied = { event: "Satisfaction", chargeId: "C-1", date: "2026-01-01" };
  expect(openChargesTotal(createRulesContext({ charges: [...charges, satisfied] }))).toBe(100_000);
  expect(openChargesTotal(createRulesContext({ charges: [...charges, { ...satisfied, date: "" }] }))).toBe(
    3_100_000,
  );
});

test.each([
  [{ ...created, id: "charges1", date: "2024-10-24" }, []],
  [
    { ...created, id: "charges1", date: "2024-10-23" },
    ["bad: More than 300 days since the creation without CHG-1."],
  ],
  [created, ["warn: Another creation entry exists with Charge ID C-1."]],
  [
    { event: "Modification", chargeId: "C-9", date: NOW },
    ["bad: No creation entry is recorded for charge C-9."],
  ],
  [
    { event: "Satisfaction", chargeId: "C-1", date: "2025-01-09", chg4: "2025-01-08" },
    [
      "bad: This satisfaction is dated before the charge was created on 10 Jan 2025.",
      "warn: CHG-4 is filed before the date of satisfaction.",
    ],
  ],
  [{ date: "2024-01-01" }, []],
])("the checks of the charge entry %o find the problems", (entry: RegisterEntry, findings) => {
  const ctx = createRulesContext({ charges: [created] });
  const found = entryFindings(
    "charges",
    { chargeKind: entry.event && "Normal charge (CHG-1)", ...entry },
    ctx,
  );
  expect(found).toEqual(findings.map((part) => expect.stringContaining(part)));
});

test("the deadline for BEN-2 is counted from the day on which the owner's declaration was received", () => {
  const dueOn = (entry: RegisterEntry) => duesFor(SBO, entry, createRulesContext({}), NOW)[0]?.due;
  expect(dueOn({ date: "2025-08-01" })).toBe("2025-08-31");
  expect(dueOn({ date: "2025-08-01", ben1Date: "2025-08-10" })).toBe("2025-09-09");
  expect(
    duesFor(CHARGES, { event: "Creation", date: "2025-08-01" }, createRulesContext({}), NOW)[0].form,
  ).toBe("CHG-1");
});

test("the latest entry up to a date contains the address of the registered office on that date", () => {
  const ro = [
    { date: "2025-01-01", address: "First\nFloor" },
    { date: "", address: "Undated" },
    { date: "2025-01-01", address: "Second" },
    { date: "2025-09-01", address: "Later" },
    { date: "2025-02-01", address: " " },
  ];
  const on = (asOf?: string) => roAddressOn(createRulesContext({ ro }, { address: "Form" }), asOf);
  expect([on(), on("2024-01-01"), on("2025-09-01")]).toEqual(["Second", "Undated", "Later"]);
  expect(roAddressOn(createRulesContext({}, { address: " Form " }))).toBe("Form");
});

const shift = {
  event: "Shifting",
  scope: "Different state",
  resDate: "2025-01-10",
  adDate: "2025-02-01",
  inc23: "2025-03-03",
};
test.each([
  [{}, []],
  [{ inc23: "2025-03-04" }, ["bad: INC-23 was filed on 04 Mar 2025, more than 30 days after"]],
  [{ mgt14: "2025-01-09" }, ["bad: MGT-14 is filed before the date of the special resolution."]],
  [{ scope: "Different city, same ROC", mgt14: "2025-01-09" }, []],
])("the checks of a shift of the registered office with %o find the problems", (values, findings) => {
  const moa = [{ event: "Amendment", amendType: "Shifting of registered office to another state" }];
  const found = entryFindings("ro", { ...shift, ...values }, createRulesContext({ moa })).filter(
    (m) => !m.startsWith("info"),
  );
  expect(found).toEqual(findings.map((part) => expect.stringContaining(part)));
  expect(entryFindings("ro", shift, createRulesContext({}))[0]).toMatch(
    /^bad: Shifting to another state needs an MoA/,
  );
});

const asha = {
  event: "Appointment",
  name: "Asha Rao",
  din: "01",
  designation: "Director",
  date: "2023-01-01",
};
test.each([
  ["resigns, even if only next month", [{ ...asha, event: "Resignation", date: "2025-09-20" }], 0],
  ["resigned earlier on the day of the appointment", [], 1],
  ["is removed without a date", [{ ...asha, event: "Removal", date: "" }], 1],
  [
    "becomes the CFO",
    [{ din: "01", event: "Change in designation", designation: "CFO", date: "2024-01-01" }],
    0,
  ],
  [
    "is appointed again after the end of the office",
    [
      { ...asha, event: "Death", date: "2024-01-01" },
      { ...asha, date: "2024-02-01" },
    ],
    1,
  ],
  [
    "is only re-appointed after the end of the office",
    [
      { ...asha, event: "Death", date: "2024-01-01" },
      { ...asha, event: "Re-appointment", date: "2024-02-01" },
    ],
    0,
  ],
])("only directors in office are counted: one who %s", (_what, events, count) => {
  const before = { ...asha, event: "Resignation" };
  const ctx = createRulesContext({ directors: [before, asha, ...events] });
  expect(boardNow(ctx)).toHaveLength(count);
  expect(directorsNow(ctx)).toHaveLength(1);
});

test("the DIN of a director who leaves is filled in, also if the name is typed first or corrected", () => {
  const dev = { ...asha, name: "Dev Shah", din: "02" };
  const ctx = createRulesContext({ directors: [asha, dev] });
  const left = draftAfterTyping("directors", { name: "Asha Rao", event: "Resignation" }, ctx);
  expect(left.din).toBe("01");
  expect(draftAfterTyping("directors", { name: "Dev Shah" }, ctx, left).din).toBe("02");
  const renamed = { ...left, event: "Change in particulars (name, address, DIN / PAN)" };
  expect(draftAfterTyping("directors", { name: "Asha Shah" }, ctx, renamed).din).toBe("01");
});

test("only a change of particulars changes a director's name", () => {
  const later = { ...asha, date: "2024-02-01" };
  const directors = [
    asha,
    { ...later, event: "Change in particulars (name, address, DIN / PAN)", name: "Asha Shah" },
    { ...later, event: "Change in designation" },
  ];
  expect(boardNow(createRulesContext({ directors })).map(({ name }) => name)).toEqual(["Asha Shah"]);
});

test("an additional director's term ends at the next AGM, unless a later event is recorded", () => {
  const additional = { ...asha, designation: "Additional Director", dir12Req: "Yes" };
  const meetings = [
    { type: "AGM", date: "2023-09-30" },
    { type: "AGM", date: "2022-09-30" },
  ];
  const ctx = createRulesContext({ directors: [additional], meetings });
  expect(entryFindings("directors", ctx.all("directors")[0], ctx)).toEqual([
    "warn: Additional director's term ends at the AGM on 30 Sep 2023. Record regularisation or cessation.",
  ]);
  const regular = { ...asha, event: "Regularisation of additional director", date: "2023-09-30" };
  const after = createRulesContext({ directors: [additional, regular], meetings });
  expect(entryFindings("directors", after.all("directors")[0], after)).toEqual([]);
});

test("the memorandum gives the company's name on each date, and the former name for two years", () => {
  const first = { event: "Incorporation", date: "2022-05-10", incName: "Silk Hut" };
  const change = {
    event: "Amendment",
    amendType: "Change of name",
    date: "2023-08-20",
    newName: "Silk House",
  };
  const changed = draftAfterTyping("moa", change, createRulesContext({ moa: [first] }, COMPANY));
  expect(draftAfterTyping("moa", change, createRulesContext({}, COMPANY)).oldName).toBeUndefined();
  const ctx = createRulesContext({ moa: [changed, first] });
  expect(changed.oldName).toBe("Silk Hut");
  expect([moaNow(ctx, "2023-08-19").name, moaNow(ctx, "2023-08-20").name]).toEqual([
    "Silk Hut",
    "Silk House",
  ]);
  expect(["2023-08-19", undefined, "2025-08-21"].map((on) => formerName(ctx, on)?.oldName)).toEqual([
    undefined,
    "Silk Hut",
    undefined,
  ]);
});

test("without classes of securities, an ISIN is saved with its type of securities", () => {
  const ctx = createRulesContext({}, { small: "No" });
  const kind = "ISIN – class of securities";
  const draft = draftAfterTyping(
    "demat",
    { kind, isinType: "Equity Shares", isinObtained: "Yes", isin: "ine123a01012" },
    ctx,
  );
  expect(pruneHidden(DEMAT, draft, ctx).secType).toBe("Equity Shares");
  expect(entryFindings("demat", draft, ctx)).toEqual([]);
  expect(entryFindings("demat", { ...draft, isin: "INE123A010123" }, ctx)[0]).toMatch(
    /^bad: The ISIN must be/,
  );
});

test("the findings of a company without entries are the missing filings of each year and the missing address", () => {
  const found = companyChecks(createRulesContext({}, { ...COMPANY, incDate: "2023-11-01" })).map(
    ({ go, m }) => `${go}: ${m}`,
  );
  expect(found.filter((message) => !message.startsWith("meetings"))).toEqual([
    "annual: No annual filings entry for FY 2023-24.",
    "fs: No financial statements recorded for FY 2023-24.",
    "annual: No annual filings entry for FY 2024-25.",
    "fs: No financial statements recorded for FY 2024-25.",
    "ro: No registered office address recorded.",
  ]);
});

test("a company's deadlines are sorted by date, its findings by level, and tabs with a breach are marked", () => {
  const aoa = [
    { event: "Amendment", resDate: "2025-09-04" },
    { event: "Amendment", resDate: "2025-09-05" },
    { event: "Amendment", resDate: "2025-07-01" },
  ];
  const certev = [{ eventType: "Other", certNo: "" }];
  const charges = [{ event: "Creation", date: "2025-07-01" }];
  const transfer = [
    {
      secType: "Equity Shares",
      qty: "5",
      transferor: "Asha Rao",
      transferee: "Others",
      approvalDate: "2025-01-01",
    },
  ];
  const ctx = createRulesContext({ aoa, certev, charges, transfer });
  const { dues, checks } = companyFindings(ctx);
  expect(dues.map(({ src, due, id }) => `${src}, ${due}, ${id}`)).toEqual([
    "Charges · Creation, 2025-07-31, charges1",
    "AoA · Amendment, 2025-07-31, aoa3",
    "AoA · Amendment, 2025-10-04, aoa1",
  ]);
  expect(checks[0]).toMatchObject({ lv: "bad", src: "Company", go: "captable" });
  expect(checks.map(({ lv }) => lv)).toEqual(checks.map(({ lv }) => lv).sort());
  expect([...navFlags(dues, checks)].sort()).toEqual(["aoa", "captable", "certs", "charges", "transfer"]);
});
