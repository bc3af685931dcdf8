import { expect, test } from "vitest";
import type { ChatTaskTag } from "@/contract/chat";
import { isOverdue } from "@/rules/tasks/isOpen";
import { headline } from "./taskTag";

test.each([
  ["In Progress", "2027-01-04", "⚠️ Task overdue"],
  ["In Progress", "2027-01-05", "📋 Task pending"],
  ["Pending", null, "📋 Task pending"],
  ["Cancelled", "2027-01-04", "📋 Task pending"],
  ["Completed", "2027-01-04", "🚀 Task completed — awesome work!"],
])("a task with status %s and target date %s has the headline %j", (status, targetDate, expectedHeadline) => {
  const task = { status, targetDate } as ChatTaskTag;
  expect(headline(task, "2027-01-05")).toBe(expectedHeadline);
  expect(isOverdue(task, "2027-01-05")).toBe(expectedHeadline.includes("overdue"));
});
