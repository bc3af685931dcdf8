import { expect, test } from "vitest";
import { buildLedger } from "./ledger";

const invoice = (id: string, issueDate: string, totalPayable: number, more = {}) => ({
  id,
  billingOrgId: "rao",
  documentType: "invoice" as const,
  documentNumber: `INV-${id}`,
  status: "sent" as const,
  issueDate,
  totalPayable,
  ...more,
});
const receipt = (id: string, paymentDate: string, amount: number, billingOrgId = "rao") => ({
  id,
  billingOrgId,
  documentNumber: `RCP-${id}`,
  method: "UPI" as const,
  paymentDate,
  amount,
});

const account = {
  billingOrgs: new Map([
    ["rao", "Rao & Co."],
    ["asha", "Asha Advisory"],
  ]),
  receipts: [receipt("r1", "2026-07-10", 5000), receipt("r2", "2027-04-02", 0.3)],
  invoices: [
    invoice("i4", "2027-04-02", 0.1),
    invoice("i3", "2027-03-31", 900, { billingOrgId: "asha" }),
    invoice("i1", "2026-07-10", 11_800),
    invoice("i2", "2026-08-01", 500, { status: "draft" }),
    invoice("p1", "2026-08-01", 700, { documentType: "proforma" }),
  ],
};
const lines = (fy: number, billingOrgId?: string) =>
  buildLedger(account, { fy, billingOrgId }).map(
    ({ date, sourceType, billingOrg, debit, credit, balance }) =>
      `${date} ${sourceType} ${billingOrg || "all"}: +${debit} -${credit} = ${balance}`,
  );

test("the ledger shows the balance after each invoice and receipt, and the next year starts with the last balance", () => {
  expect(lines(2026)).toEqual([
    "2026-07-10 invoice Rao & Co.: +11800 -0 = 11800",
    "2026-07-10 payment Rao & Co.: +0 -5000 = 6800",
    "2027-03-31 invoice Asha Advisory: +900 -0 = 7700",
  ]);
  expect(lines(2027)).toEqual([
    "2027-04-01 opening all: +0 -0 = 7700",
    "2027-04-02 invoice Rao & Co.: +0.1 -0 = 7700.1",
    "2027-04-02 payment Rao & Co.: +0 -0.3 = 7699.8",
  ]);
  expect(lines(2025)).toEqual([]);
});

test("invoices of the same day are listed in the order in which they were issued", () => {
  const invoices = [invoice("2", "2026-07-10", 200), invoice("1", "2026-07-10", 100)];
  const statement = buildLedger({ ...account, receipts: [], invoices }, { fy: 2026 });
  expect(statement.map(({ reference }) => reference)).toEqual(["INV-1", "INV-2"]);
});

test("the ledger of one billing organisation leaves out the others, also in its opening balance", () => {
  expect(lines(2026, "asha")).toEqual(["2027-03-31 invoice Asha Advisory: +900 -0 = 900"]);
  expect(lines(2027, "asha")).toEqual(["2027-04-01 opening Asha Advisory: +0 -0 = 900"]);
  expect(lines(2028, "rao")).toEqual(["2028-04-01 opening Rao & Co.: +0 -0 = 6799.8"]);
});
