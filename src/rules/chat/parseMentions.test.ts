import { expect, test } from "vitest";
import { parseMentions } from "./parseMentions";

test.each([
  // The message, the participants' names, and the segments. Mentions are in brackets.
  ["Hi @Ravi Kumar", ["Ravi", "Ravi Kumar"], "Hi |[Ravi Kumar]"],
  ["@Ravikant, mail@Ravi", ["Ravi"], "[Ravi]|kant, mail|[Ravi]"],
  ["@ravi kumar @@Ravi Kumar@", ["Ravi Kumar"], "@ravi kumar @|[Ravi Kumar]|@"],
  ["@Ravi", [], "@Ravi"],
  ["", ["Ravi"], ""],
])("%j is split correctly with the participants %j", (body, names, found) => {
  const participants = names.map((displayName) => ({ displayName }));
  const segments = parseMentions(body, participants).map((segment) =>
    typeof segment === "string" ? segment : `[${segment.displayName}]`,
  );
  expect(segments.join("|")).toBe(found);
});
