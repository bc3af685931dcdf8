import { expect, test } from "vitest";
import type { Task } from "@/contract/tasks";
import {
  activeFromLabel,
  buildCadenceData,
  filingState,
  periodsOfYear,
  recurringEnrollments,
  workState,
} from "./periodMatrix";

const TODAY = "2026-08-10";
const enrollment = {
  clientId: "client",
  serviceId: "gst",
  serviceName: "GSTR-3B",
  category: "GST",
  enabled: true,
} as const;
const [gst] = recurringEnrollments([
  { ...enrollment, frequency: "Monthly", startDay: 1, targetDueDay: 20, activeFrom: "2026-08-01" },
]);
const state = (
  of: typeof workState | typeof filingState,
  key: string,
  task?: Partial<Task>,
  today = TODAY,
) => {
  const period = periodsOfYear(gst, 2026).find((period) => period.key === key)!;
  return of(gst, period, task as Task | undefined, today)?.label;
};

test.each([
  ["2026-06", undefined, TODAY, "N/A"],
  ["2026-06", { status: "Completed" }, TODAY, "FILED"],
  ["2026-07", undefined, "2026-07-31", "SCHEDULED"],
  ["2026-07", undefined, "2026-08-01", "+ TRIGGER"],
  ["2026-07", { status: "Cancelled", filingStatus: "Not Filed" }, TODAY, "NOT FILED"],
  ["2026-07", { status: "In Progress", filingStatus: "Filed" }, TODAY, "FILED"],
  ["2026-07", { status: "Pending", filingStatus: "Not Applicable" }, TODAY, "N/A"],
] as const)("the work for %s with the task %o is shown on %s as %s", (key, task, today, label) => {
  expect(state(workState, key, task, today)).toBe(label);
});

test.each([
  ["2026-06", undefined, "2026-08-21", "N/A"],
  ["2026-07", undefined, "2026-08-19", undefined],
  ["2026-07", undefined, "2026-08-20", "NOT FILED"],
  ["2026-07", { status: "In Progress", filingStatus: "Not Filed" }, "2026-08-21", "NOT FILED"],
  ["2026-07", { filingStatus: "Not Filed", targetDate: "2026-08-31" }, "2026-08-21", undefined],
  ["2026-07", { status: "In Progress", filingStatus: "Filed" }, "2026-08-21", undefined],
  ["2026-07", { status: "Completed", filingStatus: "Not Filed" }, "2026-08-21", undefined],
  ["2026-07", { status: "Pending", filingStatus: "Not Applicable" }, "2026-08-21", undefined],
] as const)("the filing for %s with the task %o is shown on %s as %s", (key, task, today, label) => {
  expect(state(filingState, key, task, today)).toBe(label);
});

test("a matrix has columns for each frequency that has rows, and no rows for disabled and one-time services", () => {
  const enrollments = recurringEnrollments([
    { ...enrollment, frequency: "Yearly", serviceName: "Audit" },
    { ...enrollment, frequency: "-" },
    { ...enrollment, frequency: "Half Yearly", enabled: false },
    { ...enrollment, frequency: "Quarterly", serviceName: "TDS" },
  ]);
  const { groups, rows } = buildCadenceData(enrollments, 2026, "all");
  expect(rows.map((row) => [row.serviceName, activeFromLabel(row, 2026)])).toEqual([
    ["TDS", "Q1 FY26-27 (Apr-Jun)"],
    ["Audit", "FY 2026-27"],
  ]);
  expect(groups.map(({ columns }) => columns.map(({ label }) => label))).toEqual([
    ["Q1 (Apr-Jun 2026)", "Q2 (Jul-Sep 2026)", "Q3 (Oct-Dec 2026)", "Q4 (Jan-Mar 2027)"],
    ["FY 2026-27"],
  ]);
  expect(buildCadenceData(enrollments, 2026, "Monthly")).toEqual({ groups: [], rows: [] });
});
