import { expect, test } from "vitest";
import { grantsToSave } from "./roleForm";

const own = (...granted: string[]) => ({ scope: "own" as const, granted });
const all = (...granted: string[]) => ({ scope: "all" as const, granted });

test.each([
  ["what was ticked and unticked", own("a:view", "b:view"), own("a:view", "c:view"), "own a:view c:view"],
  ["another scope, for every grant", own("a:view", "b:view"), all("a:view", "b:view"), "all a:view b:view"],
])("a save changes %s", (_, before, after, saved) => {
  expect(inWords(grantsToSave(before, before, after))).toBe(saved);
});

test("two people who edit one role keep each other's changes", () => {
  const before = own("a:view", "b:view");
  const byColleague = all("b:view", "b:edit");
  expect(inWords(grantsToSave(byColleague, before, own("a:view", "b:view", "c:view")))).toBe(
    "all b:view b:edit c:view",
  );
});

function inWords(grants: ReturnType<typeof grantsToSave>): string {
  const scopes = new Set(grants.map(({ scope }) => scope));
  return [...scopes, ...grants.map(({ module, action }) => `${module}:${action}`)].join(" ");
}
