import { expect, test } from "vitest";
import type { Service } from "@/contract/services";
import { mapRow, serviceToExportRow } from "./serviceSpreadsheet";

const row = { "Service Name": "TDS Payment", Category: "TDS/TCS" };

test.each([
  [{}, "Missing Service Name."],
  [{ "Service Name": "  " }, "Missing Service Name."],
  [{ "Service Name": "Audit" }, "Missing Category."],
  [{ ...row, Frequency: "monthly" }, 'Unrecognized frequency "monthly".'],
  [{ ...row, Frequency: "-" }, 'Unrecognized frequency "-".'],
  [{ ...row, Recurring: "Yes" }, "Missing Frequency of a recurring service."],
  [
    { ...row, "Professional Fee": "on request" },
    'Unreadable Professional Fee "on request" — use 2500 or 2,500.',
  ],
  [{ ...row, "Maximum Budget": "2,5" }, 'Unreadable Maximum Budget "2,5" — use 2500 or 2,500.'],
  [
    { ...row, Frequency: "Monthly", "Due Timing": "Within filing period" },
    'Unrecognized due timing "Within filing period" — use "After period ends" or "Within period".',
  ],
  [
    { ...row, Frequency: "Monthly", "Target Due Day": 46_125 },
    'Unreadable Target Due Day "46125" — use a day from 1 to 31.',
  ],
  [{ ...row, "Tax Rate": "18 percent" }, 'Unreadable Tax Rate "18 percent" — use 18%.'],
  [{ ...row, "Tax Rate": "Yes" }, 'Unreadable Tax Rate "Yes" — use 18%.'],
  [{ ...row, "TAT - in Days": "2-3 days" }, 'Unreadable TAT - in Days "2-3 days" — use a whole number.'],
])("a row with %o is refused: %s", (cells, error) => {
  expect(mapRow(cells, 7)).toEqual({ rowNumber: 7, error });
});

test("only services with periods of several months can be due after more than 31 days", () => {
  const dueOn = (Frequency: string, day: string) => mapRow({ ...row, Frequency, "Target Due Day": day }, 1);
  expect(dueOn("Yearly", "122")).toMatchObject({ input: { targetDueDay: 122 } });
  expect(dueOn("Monthly", "32").error).toContain("use a day from 1 to 31.");
  expect(dueOn("Quarterly", "367").error).toContain("use a day from 1 to 366.");
});

test("unreadable values in optional columns are ignored", () => {
  const cells = {
    ...row,
    Recurring: "Y",
    "Difficulty Level": "easy",
    "Due Timing": "Later",
    "Start Day": " 5th ",
    "End Day": "soon",
    "Target Due Day": " ",
    "SAC Code": 998231,
    "TAT - in Days": "soon",
  };
  expect(mapRow(cells, 1)).toEqual({
    rowNumber: 1,
    input: { ...named, isRecurring: false, startDay: 5, fee: 0, sacCode: "998231" },
  });
});

test.each([
  [" ₹ 1,50,000.50 ", 150_000.5],
  [" ? 1,500.00 ", 1500],
  ["Rs. 2,500", 2500],
  ["Rs 2,500.00/-", 2500],
  ["900 INR", 900],
  ["₹ -  ", 0],
  [0, 0],
])("reads the fee %j as %d", (fee, amount) => {
  expect(mapRow({ ...row, "Professional Fee": fee }, 1)).toMatchObject({ input: { fee: amount } });
});

test("a service with a frequency is recurring, unless its row says no", () => {
  const recurs = (Recurring: string | boolean | undefined, Frequency?: string) => {
    const { input } = mapRow({ ...row, Recurring, Frequency }, 1) as { input: { isRecurring: boolean } };
    return input.isRecurring;
  };
  for (const text of [undefined, "Y", "yes"]) expect(recurs(text, "Monthly")).toBe(true);
  for (const text of ["NO", "N", false]) expect(recurs(text, "Monthly")).toBe(false);
  expect(recurs(undefined)).toBe(false);
});

test("reads hours and tax rates as the spreadsheet shows them", () => {
  const read = (cells: Parameters<typeof mapRow>[0]) => mapRow({ ...row, ...cells }, 1);
  expect(read({ "TAT - in Hrs (00:00)": 0.1875, "Tax Rate": 0.28 })).toMatchObject({
    input: { tatHours: "04:30", taxRate: "28%" },
  });
  expect(read({ "TAT - in Hrs (00:00)": 4, "TAT - in Days": "3 days" })).toMatchObject({
    input: { tatHours: "4", tatDays: 3 },
  });
  for (const rate of [18, "18", "18.00"]) {
    expect(read({ "Tax Rate": rate })).toMatchObject({ input: { taxRate: "18%" } });
  }
  for (const taxRate of ["GST @ 18", "Exempt from GST"]) {
    expect(read({ "Tax Rate": taxRate })).toMatchObject({ input: { taxRate } });
  }
});
const named = { name: "TDS Payment", category: "TDS/TCS", frequency: "-" };

test("an exported service has 19 columns, and can be imported again", () => {
  const service = {
    ...named,
    frequency: "Monthly",
    isRecurring: true,
    dueTiming: "Within period",
    targetDueDay: 7,
    fee: 1500.5,
    tatHours: "02:00",
  } as const;
  const rest = { id: "1", isDefault: false, checklist: [], sopCount: 0, subTaskCount: 0, status: "Active" };
  const exported = serviceToExportRow({ ...service, ...rest, createdAt: "", updatedAt: "" } as Service);
  expect(Object.keys(exported)).toHaveLength(19);
  expect(exported).toMatchObject({ Recurring: "Yes", "Professional Fee": 1500.5, Status: "Active" });
  expect(mapRow(exported, 1)).toEqual({ rowNumber: 1, input: service });
  expect(serviceToExportRow({ ...service, frequency: "-" } as unknown as Service).Frequency).toBeUndefined();
});
