import { expect, test } from "vitest";
import { listOptions } from "./masterLists";

test.each([
  ["meeting_types", undefined, 5],
  ["meeting_types", [" AGM ", "Court meeting", ""], 6],
  ["states", "Goa", 36],
  ["states", [], 0],
  ["states", ["Goa", " "], 1],
] as const)("the list %s of a firm that saved %o has %i values", (id, stored, count) => {
  const lists = stored === undefined ? undefined : { [`secretarial_${id}`]: stored };
  expect(listOptions({ company: {}, all: () => [], lists }, id)).toHaveLength(count);
});
