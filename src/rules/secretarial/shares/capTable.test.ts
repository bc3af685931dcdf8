import { expect, test } from "vitest";
import { createRulesContext } from "@/rules/secretarial/testing";
import { capTable, capTableCsv, countIssued } from "./capTable";

const EQUITY = { secType: "Equity Shares", fv: "10", allotDate: "2024-01-01" };
const ALLOTMENTS = [
  { ...EQUITY, allottee: "Asha Rao", folio: "1", qty: "900" },
  { ...EQUITY, allottee: "Dev Shah", folio: "2", qty: "100", secClass: "Class B" },
  { ...EQUITY, allottee: "Fund", folio: "3", qty: "50", secType: "Debentures" },
];
const TRANSFER = {
  secType: "Equity Shares",
  transferor: "Asha Rao",
  folioFrom: "1",
  transferee: "Others",
  transfereeName: "Zoya Khan",
  folioTo: "4",
  qty: "300",
  approvalDate: "2024-06-01",
  caEffect: "Yes",
};
const DEMAT = [{ kind: "Demat account – shareholder", holder: "asha rao", dematNo: "IN300" }];

function formatCapTable(company: Record<string, unknown>, asOf: string) {
  const { columns, holders } = capTable(
    createRulesContext({ allot: ALLOTMENTS, transfer: [TRANSFER], demat: DEMAT }, company),
    asOf,
  );
  return [
    ...holders.map((holder) => columns.map(({ cell }) => cell(holder)).join("|")),
    columns.map(({ total }) => total).join("|"),
  ];
}

test("the forms of holding add up to the holders' securities", () => {
  expect(formatCapTable({ small: "No" }, "2024-12-31")).toEqual([
    "1|Asha Rao|600|0|0|600|60.00%|Not recorded|IN300|0",
    "4|Zoya Khan|300|0|0|300|30.00%|Demat||0",
    "2|Dev Shah|0|100|0|100|10.00%|Not recorded||0",
    "3|Fund|0|0|0|0|0.00%|Not recorded||50",
    "|Total|900|100|0|1,000|100.00%|Demat 300 / Not recorded 750||50",
  ]);
  // A small company doesn't record the form. Securities of a holder with a demat account count as dematerialised.
  expect(formatCapTable({ small: "Yes" }, "2024-03-31")).toEqual([
    "1|Asha Rao|900|0|0|900|90.00%|Demat|IN300|0",
    "2|Dev Shah|0|100|0|100|10.00%|Physical||0",
    "3|Fund|0|0|0|0|0.00%|Physical||50",
    "|Total|900|100|0|1,000|100.00%|Demat 900 / Physical 150||50",
  ]);
});

test("a line of the authorised capital without a class covers the classes that no other line names", () => {
  const ctx = createRulesContext({ allot: ALLOTMENTS });
  const { register } = capTable(ctx, "2024-12-31");
  const line = (t: string, c = "") => ({ t, c, q: 1000, f: 10 });
  const lines = [line("Equity Shares"), line("Equity Shares", " class b "), line("Preference Shares")];
  expect(lines.map((one) => countIssued(one, lines, register))).toEqual([900, 100, 0]);
  expect(countIssued(lines[0], [lines[0]], register)).toBe(1000);
  expect(capTableCsv(ctx, "2024-12-31")[2]).toEqual([
    "2",
    "Dev Shah",
    "Class B",
    100,
    0,
    100,
    "10.00",
    "",
    0,
  ]);
});
