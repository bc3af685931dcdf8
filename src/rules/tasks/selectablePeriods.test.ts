import { expect, test } from "vitest";
import type { Recurrence } from "@/rules/services/schedule";
import { selectablePeriods } from "./selectablePeriods";

test.each<[today: string, terms: Recurrence & { activeFrom?: string }, first: string[], count: number]>([
  ["2026-08-10", { frequency: "Monthly" }, ["2026-04", "2026-05"], 12],
  ["2026-08-10", { frequency: "Monthly", activeFrom: "2026-08-01" }, ["2026-07", "2026-08"], 9],
  // Work for the end of the last financial year is due in April.
  ["2026-04-02", { frequency: "Monthly" }, ["2026-03", "2026-04"], 13],
  ["2026-04-02", { frequency: "Quarterly" }, ["2025-Q4", "2026-Q1"], 5],
  ["2026-04-02", { frequency: "Yearly" }, ["2025", "2026"], 2],
  ["2026-04-02", { frequency: "Quarterly", dueTiming: "Within period" }, ["2026-Q1", "2026-Q2"], 4],
  ["2026-04-02", { frequency: "Monthly", activeFrom: "2026-05-01" }, ["2026-04", "2026-05"], 12],
])("on %s, the first periods for %o are %j", (today, terms, first, count) => {
  const keys = selectablePeriods(terms, today).map(({ key }) => key);
  expect(keys.slice(0, 2)).toEqual(first);
  expect(keys).toHaveLength(count);
});
