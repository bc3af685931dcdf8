import { expect, test } from "vitest";
import type { Task } from "@/contract/tasks";
import { filingBadge, filingColumnGroups, filingsInCategory, findPeriodTask, frequencyOf } from "./filings";

const task = (fields: Partial<Task>) =>
  ({
    clientId: "silk",
    serviceId: "3b",
    serviceCategory: "GST",
    filingStatus: "Not Filed",
    ...fields,
  }) as Task;

test.each([
  ["2026-07", "Monthly"],
  ["2026-Q1", "Quarterly"],
  ["2026-H2", "Yearly"],
  ["2026", "Yearly"],
  ["soon", undefined],
  [undefined, undefined],
])("the period %s belongs to a service with the frequency %s", (key, frequency) => {
  expect(frequencyOf(key)).toBe(frequency);
});

test.each([
  [{ targetDate: "2026-08-20" }, "PENDING"],
  [{ targetDate: "2026-08-19" }, "MISSED"],
  [{ targetDate: "2026-08-19", filingStatus: "Filed" }, "FILED"],
  [{ targetDate: "2026-08-19", filingStatus: "Not Applicable" }, "N/A"],
  [{}, "PENDING"],
] as const)("on 20 August, the status of a filing with %o is %s", (fields, label) => {
  expect(filingBadge(task(fields), "2026-08-20").label).toBe(label);
});

test("each service of a client has one row, and its year shows the latest half-year with a task", () => {
  const halves = [task({ periodKey: undefined }), task({ periodKey: "2026-H1", id: "first half" })];
  const [filing, ...others] = filingsInCategory([...halves, task({ serviceCategory: "PF" })], "GST");
  expect(others).toEqual([]);
  expect(filing.frequency).toBe("Yearly");
  expect(findPeriodTask(filing, "2026")?.id).toBe("first half");
  const [both] = filingsInCategory([...halves, task({ periodKey: "2026-H2", id: "second half" })], "GST");
  expect(findPeriodTask(both, "2026")?.id).toBe("second half");
  expect(findPeriodTask(both, "2027")).toBeUndefined();
});

test("the months of a financial year run from April to March", () => {
  const [{ columns }] = filingColumnGroups(2026);
  expect([columns[0], columns[11]]).toMatchObject([
    { key: "2026-04", label: "Apr 26" },
    { key: "2027-03", label: "Mar 27" },
  ]);
});
