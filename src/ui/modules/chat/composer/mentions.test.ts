import { expect, test } from "vitest";
import { findActiveMention } from "./mentions";

test.each([
  ["Hello @ra|", "ra"],
  ["Hello @|", ""],
  ["mail@ra|vi", "ra"],
  ["@Ravi |", undefined],
  ["@Ravi\n|", undefined],
  ["Hello |@ra", undefined],
])("with the cursor at the bar in %j, the typed name is %j", (typed, query) => {
  expect(findActiveMention(typed.replace("|", ""), typed.indexOf("|"))?.query).toBe(query);
});
