import { expect, test } from "vitest";
import type { SprintPlannerEntry } from "@/contract/sprintPlanner";
import { groupByMember, percentDone, shortTaskCode, tally } from "./scorecard";

const entry = (assigneeId: string | null, assigneeName: string | null, status: string) =>
  ({ assigneeId, assigneeName, status }) as SprintPlannerEntry;

test("each staff member has their own row, and unassigned tasks have one", () => {
  const groups = groupByMember([
    entry("2", "Zoya Khan", "Completed"),
    entry(null, null, "On Hold"),
    entry("1", "Meera Pillai", "Pending"),
    entry("3", "Meera Pillai", "Cancelled"),
    entry("1", "Meera Pillai", "completed"),
  ]);
  expect(groups.map(({ key, name, counts }) => [key, name, counts.total, counts.completed])).toEqual([
    ["1", "Meera Pillai", 2, 0],
    ["3", "Meera Pillai", 1, 0],
    ["unassigned", "Unassigned", 1, 0],
    ["2", "Zoya Khan", 1, 1],
  ]);
});

test.each([
  [0, 0, 0],
  [1, 3, 33],
  [2, 3, 67],
  [1, 8, 13],
])("%i completed tasks of %i are %i percent", (completed, total, percent) => {
  expect(percentDone({ ...tally([]), completed, total })).toBe(percent);
});

test("a task's code is the end of its id", () => {
  expect(shortTaskCode("7c9e6679-7425-40de-944b-e07fc1f90ae7")).toBe("#TSK-90AE7");
});
