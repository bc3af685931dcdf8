import { expect, test } from "vitest";
import { activeMention } from "./mentions";

test.each([
  ["Hello @ra|", "ra"],
  ["Hello @|", ""],
  ["mail@ra|vi", "ra"],
  ["@Ravi |", undefined],
  ["@Ravi\n|", undefined],
  ["Hello |@ra", undefined],
])("at the caret in %j the name begins with %j", (typed, query) => {
  expect(activeMention(typed.replace("|", ""), typed.indexOf("|"))?.query).toBe(query);
});
