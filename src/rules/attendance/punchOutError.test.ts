import { expect, test } from "vitest";
import { punchOutError } from "./punchOutError";

const DAY = [
  { startTime: "09:00", endTime: "12:30" },
  { startTime: "13:00", endTime: "16:00" },
];
test.each([
  ["with time logged", DAY, false, undefined],
  ["with too little time logged", DAY, true, "You've logged 6.5h today."],
  ["with no time logged", [], false, "Add at least one timesheet entry"],
  ["with no time logged, if hours are required", [], true, "You've logged 0h today."],
])("a punch-out %s is allowed or refused with a reason", (_case, logs, enabled, expected) => {
  const refusal = punchOutError(logs, { enabled, minHours: 8 });
  if (expected) expect(refusal?.body).toContain(expected);
  else expect(refusal).toBeUndefined();
});
