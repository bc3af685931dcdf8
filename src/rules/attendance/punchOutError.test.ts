import { expect, test } from "vitest";
import { punchOutError } from "./punchOutError";

const DAY = [
  { startTime: "09:00", endTime: "12:30" },
  { startTime: "13:00", endTime: "16:00" },
];
test.each([
  ["with time logged", DAY, false, undefined],
  ["with too little logged", DAY, true, "You've logged 6.5h today."],
  ["with nothing logged", [], false, "Add at least one timesheet entry"],
  ["with nothing logged where hours are asked for", [], true, "You've logged 0h today."],
])("punching out %s", (_case, logs, enabled, expected) => {
  const refusal = punchOutError(logs, { enabled, minHours: 8 });
  if (expected) expect(refusal?.body).toContain(expected);
  else expect(refusal).toBeUndefined();
});
