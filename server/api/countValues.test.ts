import { expect, test } from "vitest";
import { countValues } from "./countValues";

test.each([
  ["1", 1],
  ['{"a":[{},{}],"b":"1,2,[3"}', 7],
  [String.raw`["\\","\",\\\",","a"]`, 4],
  ['["', 2],
  ["[1,2,3,4,5,6,7,8,9,10,11]", 10],
])("estimates that %j has at most %d values, and stops counting at 10", (json, expected) => {
  expect(countValues(json, 9)).toBe(expected);
});
