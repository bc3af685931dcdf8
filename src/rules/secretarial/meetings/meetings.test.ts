import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { duesFor, runAutofill } from "@/rules/secretarial/common/evaluation";
import type { RegisterEntry } from "@/rules/secretarial/common/model";
import { ANNUAL } from "@/rules/secretarial/registers/annual";
import { MEETINGS } from "@/rules/secretarial/registers/meetings";
import { createRulesContext, draftAfterTyping, entryFindings } from "@/rules/secretarial/testing";
import { agmInfo } from "./agm";
import { boardMeetingChecks } from "./boardMeetings";
import { nextSerial } from "./serialNumbers";

beforeEach(() => {
  vi.setSystemTime(new Date("2025-11-20T12:00:00"));
});
afterEach(() => vi.useRealTimers());

const BOARD = "Board Meeting";

test.each([
  // The previous number, its financial year, the date of the new meeting, the company's numbering mode, the new number.
  ["BM 3/2025-26", "2025-26", "2026-03-31", "", "BM 4/2025-26"],
  ["BM 3/2025-26", "2025-26", "2026-04-10", "", "BM 1/2026-27"],
  ["BM 3/2025-26", "2025-26", "2026-04-10", "Continuous", "BM 4/2026-27"],
  ["BM 3/2025-26", "2025-26", "2026-04-10", "Restart", "BM 1/2026-27"],
  ["07", "2025-26", "2026-04-10", "Restart", "01"],
  ["07", "2025-26", "2026-04-10", "", "08"],
  ["99", "2025-26", "2026-01-10", "", "100"],
  ["2025/12", "2025-26", "2026-01-10", "", "2025/13"],
  ["1234", "2025-26", "2026-01-10", "", ""],
  // The year can also be before the number, in its short form, or a label that the user has typed.
  ["BM/2024-25/03", "2024-25", "2025-03-10", "", "BM/2024-25/04"],
  ["BM/2024-25/03", "2024-25", "2025-04-10", "Continuous", "BM/2025-26/04"],
  ["24-25/BM/09", "2024-25", "2025-03-10", "", "24-25/BM/10"],
  ["24-25/BM/09", "2024-25", "2025-04-10", "", "25-26/BM/01"],
  ["BM [FY24]/3", "[FY24]", "2025-04-10", "Continuous", "BM 2025-26/4"],
])(
  "after the number %s of %s, a board meeting on %s (mode '%s') gets the number %s",
  (serial, fy, date, meetingSerialMode, next) => {
    const ctx = createRulesContext(
      { meetings: [{ type: BOARD, date: "2024-04-05", serial, fy }] },
      { meetingSerialMode },
    );
    expect(nextSerial(ctx, { type: BOARD, date })).toBe(next);
    expect(nextSerial(ctx, { type: "EGM", date })).toBe("");
  },
);

test("an AGM gets the next number, and the year in the number stays", () => {
  const agm = { type: "AGM", date: "2024-09-20", serial: "AGM/2023-24/5", fy: "2023-24" };
  const ctx = createRulesContext({ meetings: [agm] }, { meetingSerialMode: "Restart" });
  expect(nextSerial(ctx, { type: "AGM", date: "2025-09-20" })).toBe("AGM/2023-24/6");
});

test("a serial number that another meeting of the same type and year has is reported, except for committees", () => {
  const serial = "1/2024-25";
  const meetings = [
    { type: BOARD, date: "2024-05-05", serial },
    { type: "EGM", date: "2024-05-05", serial },
    { type: BOARD, date: "2025-05-05", serial },
    { type: "Committee Meeting", date: "2024-05-05", serial },
    { type: "Committee Meeting", date: "2024-06-05", serial },
  ];
  const ctx = createRulesContext({ meetings });
  expect(ctx.all("meetings").flatMap((entry) => entryFindings("meetings", entry, ctx))).toEqual([]);
  expect(entryFindings("meetings", { type: BOARD, date: "2024-08-05", serial }, ctx)).toEqual([
    "warn: Serial no. 1/2024-25 is already used for another Board Meeting of 2024-25.",
  ]);
});

test("a circular resolution is dated by the day it was passed, and the next board meeting must note it", () => {
  const circ = draftAfterTyping(
    "meetings",
    { type: "Resolution by Circulation", passDate: "2025-01-10" },
    createRulesContext({}),
  );
  expect(circ).toMatchObject({ date: "2025-01-10", fy: "2024-25" });
  const options = { ctx: createRulesContext({}), isNew: false, auto: new Set<string>(), typed: true };
  expect(runAutofill(MEETINGS, { ...circ, passDate: "" }, "passDate", options).draft.date).toBe("");
  // When the type is changed to a board meeting, the date that was typed last stays.
  const corrected = { date: "2025-01-05", passDate: "2025-01-10", type: BOARD };
  expect(draftAfterTyping("meetings", corrected, createRulesContext({})).date).toBe("2025-01-10");
  const meetings = [
    { type: BOARD, date: "2025-01-05" },
    circ,
    { ...circ, date: "2025-01-20" },
    { type: BOARD, date: "2025-02-01" },
    { ...circ, date: "2025-02-01" },
  ];
  const ctx = createRulesContext({ meetings });
  expect(ctx.all("meetings").map((entry) => entryFindings("meetings", entry, ctx)[0])).toEqual([
    undefined,
    "info: Enter the date the draft resolution was circulated to the directors.",
    "info: Enter the date the draft resolution was circulated to the directors.",
    "info: Resolutions passed by circulation since the previous board meeting: 10 Jan 2025, 20 Jan 2025.",
    "info: Enter the date the draft resolution was circulated to the directors.",
  ]);
  expect(entryFindings("meetings", ctx.all("meetings")[4], ctx)[1]).toContain("No board meeting is recorded");
});

test("a meeting with short notice needs an uploaded consent", () => {
  const egm = { type: "EGM", noticeDate: "2025-06-01", date: "2025-06-21" };
  const ctx = createRulesContext({ meetings: [egm] });
  const [saved] = ctx.all("meetings");
  expect(entryFindings("meetings", saved, ctx)).toEqual([
    "warn: Notice given 20 days before the meeting; 21 days are required. Upload the consent for shorter notice below.",
  ]);
  expect(entryFindings("meetings", saved, { ...ctx, filesFor: () => ({ shortConsent: 1 }) })).toEqual([]);
});

test.each([
  // The dates of earlier AGMs, the date of this one, its due date, and the latest date to which it can be extended.
  [[], "2024-12-31", "2024-12-31", "2025-03-31"],
  [["2024-06-15"], "2025-09-10", "2025-09-15", "2025-12-15"],
  [["2024-12-20"], "2025-09-27", "2025-09-30", "2025-12-31"],
  [["2024-12-20", "2025-09-27"], "", "2026-09-30", "2026-12-31"],
])("after AGMs on %o, the AGM on %s is due by %s", (earlier, date, due, extMax) => {
  const meetings = earlier.map((on) => ({ type: "AGM", date: on }));
  const ctx = createRulesContext({ meetings }, { incDate: "2023-05-10" });
  expect(agmInfo(ctx, { type: "AGM", date })).toMatchObject({ due, extMax });
  const [, agm] = duesFor(MEETINGS, { type: "AGM", date: date || "2026-09-01" }, ctx, "2025-11-20");
  expect(agm.due).toBe(due);
});

const COMPANY = { incDate: "2022-05-10" };
const AGM = { type: "AGM", date: "2025-09-27" };

test("the deadlines of the annual filings follow from the AGM in the meetings register", () => {
  const ctx = createRulesContext(
    { meetings: [AGM], fs: [{ fy: "2024-25", boardDate: "2025-09-28" }] },
    COMPANY,
  );
  const year = draftAfterTyping("annual", { fy: "2024-25" }, ctx);
  expect(year).toEqual({ fy: "2024-25", agmDate: "2025-09-27", mgt7Form: "MGT-7A" });
  const asked = { ...year, dpt3Req: "Yes", adt1Req: "Yes" };
  const dues = (entry: RegisterEntry, book = ctx) =>
    duesFor(ANNUAL, entry, book, "2025-10-01").map(({ form, due, state }) => `${form} ${due} ${state}`);
  expect(dues(asked)).toEqual([
    "AGM 2025-09-30 done",
    "DPT-3 2025-06-30 overdue",
    "AOC-4 2025-10-27 open",
    "MGT-7/7A 2025-11-26 open",
    "ADT-1 2025-10-12 soon",
  ]);
  expect(dues({ fy: "2024-25" })).toEqual(dues(year));
  expect(dues({ fy: "2024-25" }, createRulesContext({}, { ...COMPANY, kind: "One Person Company" }))).toEqual(
    ["AOC-4 2025-09-27 overdue", "MGT-7/7A 2025-11-29 open"],
  );
  expect(entryFindings("annual", year, ctx)).toEqual([
    "bad: Board approved the financial statements after the AGM.",
    "info: AGM due by 30 Sep 2025 (within 6 months of the end of the financial year).",
  ]);
});

test.each([
  [{ agmDate: "2025-09-26" }, "bad: No AGM is recorded on 26 Sep 2025 in the Meetings tab."],
  [{ agmDate: "2024-09-20" }, "bad: The Meetings tab shows the AGM for FY 2024-25 on 27 Sep 2025"],
  [{ fy: "2022-23" }, "bad: AGM was due by 31 Dec 2023 and is not recorded."],
  [
    { agmExt: "Yes" },
    'warn: Extension for AGM is recorded as "not answered" in the Meetings tab but "Yes" here.',
  ],
  [{ agmExt: "Yes", agmExtDate: "2026-01-05" }, "bad: The Registrar can extend an AGM by at most 3 months."],
  [{ fy: "24-25" }, "warn: Enter the financial year in the format 2024-25."],
])("the checks of an annual filing with %o report: %s", (values, finding) => {
  const ctx = createRulesContext({ meetings: [AGM, { type: "AGM", date: "2024-09-20" }] }, COMPANY);
  const found = entryFindings("annual", { fy: "2024-25", ...values }, ctx);
  expect(found.some((message) => message.startsWith(finding))).toBe(true);
});

test.each([
  [{ date: "2025-09-27" }, { type: "AGM", date: "2024-09-27", fy: "2023-24" }, "2024-25"],
  [{ type: "EGM" }, { ...AGM, fy: "2024-25" }, "2025-26"],
  [{ date: "2025-09-27" }, { ...AGM, date: "2024-09-27", fy: "2022-23" }, "2022-23"],
])("typing %o into the saved meeting %o gives the financial year %s", (typed, saved, fy) => {
  const ctx = createRulesContext({ meetings: [saved] });
  expect(draftAfterTyping("meetings", typed, ctx, ctx.all("meetings")[0]).fy).toBe(fy);
});

test("the AGM of a financial year is found in whichever form the year is written", () => {
  const ctx = createRulesContext({ meetings: [{ ...AGM, fy: "2024-25" }] }, COMPANY);
  expect(draftAfterTyping("annual", { fy: "2024-2025" }, ctx).agmDate).toBe("2025-09-27");
});

test("if the year is changed to one without an AGM, the date and extension that were filled in are cleared", () => {
  const extension = { agmExt: "Yes", agmExtDate: "2025-12-20" };
  const ctx = createRulesContext({ meetings: [{ ...AGM, ...extension }] }, COMPANY);
  const change = (fy: string, draft: RegisterEntry, auto: Iterable<string>) =>
    runAutofill(ANNUAL, { ...draft, fy }, "fy", { ctx, isNew: true, auto: new Set(auto), typed: true });
  const filled = change("2024-25", {}, []);
  expect(filled.draft).toMatchObject(extension);
  expect(change("2023-24", filled.draft, filled.auto).draft).toEqual({
    fy: "2023-24",
    agmDate: "",
    agmExt: "",
    agmExtDate: "",
  });
  expect(change("2023-24", filled.draft, []).draft.agmDate).toBe("2025-09-27");
});

const OPC = { kind: "One Person Company" };
test.each([
  [
    "not small and meets four times a year",
    { small: "No", incDate: "2024-01-10" },
    ["2024-02-01", "2024-05-20", "2024-09-25", "2024-12-20", "2025-03-20", "2025-06-20", "2025-10-10"],
    ["info: 2025: 3 of the 4", "warn: 128 days"],
  ],
  [
    "not small and hasn't met recently",
    { small: "No", incDate: "2025-01-10" },
    ["2025-02-01"],
    ["bad: No board meeting for 292 days"],
  ],
  ["not small, not yet a month old", { small: "No", incDate: "2025-11-01" }, [], []],
  ["small, not yet a month old", { incDate: "2025-11-01" }, [], ["warn: 2025: 0 of the 2"]],
  [
    "small and too late for a second meeting this year",
    { incDate: "2025-10-01" },
    ["2025-10-20"],
    ["bad: Only 1 board meeting in 2025"],
  ],
  [
    "small, with too little time between the meetings of a year",
    { incDate: "2023-12-01" },
    ["2023-12-10", "2024-06-20", "2024-07-10", "2025-03-01", "2025-10-01"],
    ["bad: Only 1 board meeting in 2023", "bad: 2024: the gap", "info: Board meetings on 20 Jun 2024"],
  ],
  [
    "an OPC with one director",
    { ...OPC, incDate: "2024-01-10" },
    [],
    ["warn: No board meetings recorded", "info: One Person Company"],
  ],
  ["without a date of incorporation", { incDate: "" }, [], []],
])("board meetings of a company that is %s", (_what, company, dates, findings) => {
  const meetings = dates.map((date) => ({ type: BOARD, date }));
  const directors = [{ event: "Appointment", name: "Asha Rao", date: "2024-01-10" }];
  const found = boardMeetingChecks(createRulesContext({ meetings, directors }, company)).map(
    ({ lv, m }) => `${lv}: ${m}`,
  );
  expect(found).toEqual(findings.map((part) => expect.stringContaining(part)));
});
