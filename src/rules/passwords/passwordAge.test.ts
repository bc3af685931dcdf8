import { expect, test } from "vitest";
import { passwordAge } from "./passwordAge";

test.each([
  ["2026-10-07T09:00:00Z", "stale"],
  ["2026-10-07T10:00:00Z", "fresh"],
  ["2026-07-09T09:00:00Z", "very old"],
  ["2026-07-09T10:00:00Z", "stale"],
  ["2027-02-01T09:00:00Z", "fresh"],
])("on 5 January 2027 at 09:00, a password changed at %s is %s", (updatedAt, age) => {
  const { isStale, isVeryOld } = passwordAge(updatedAt, Date.parse("2027-01-05T09:00:00Z"));
  expect([isStale, isVeryOld]).toEqual([age !== "fresh", age === "very old"]);
});
