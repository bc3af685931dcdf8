import { expect, test } from "vitest";
import type { Task } from "@/contract/tasks";
import { countTasksByAssignee, countTasksByStatus, onTimePercentByMonth } from "./taskCounts";

const NOW = new Date("2026-08-10T06:00:00Z");
const task = (changes: Partial<Task>) =>
  ({ status: "Completed", startDate: "2026-08-01", updatedAt: "2026-08-09T10:00:00Z", ...changes }) as Task;

test("a task completed on its due date is on time, and a task without a due date never is", () => {
  const july = { startDate: "2026-07-01", targetDate: "2026-07-20" };
  const months = onTimePercentByMonth(
    [
      task({ targetDate: "2026-08-09" }),
      task({ targetDate: "2026-08-08" }),
      task({ targetDate: "2026-08-09", status: "In Progress" }),
      task({}),
      // The filing date counts, not the date of the last change.
      task({ ...july, filedDate: "2026-07-20" }),
      ...Array.from({ length: 7 }, () => task({ ...july, filedDate: "2026-07-21" })),
    ],
    "all",
    NOW,
  );
  expect(months).toEqual([
    { label: "2026-07", value: 13 },
    { label: "2026-08", value: 33 },
  ]);
});

test("a chart contains tasks from the last days and all future ones", () => {
  const days = ["2026-08-03", "2026-08-04", "2027-01-01"];
  const tasks = days.map((startDate) => task({ startDate }));
  const count = (range: "7" | "30") => countTasksByStatus(tasks, range, NOW);
  expect([count("7"), count("30")]).toEqual([
    [{ label: "Completed", value: 2 }],
    [{ label: "Completed", value: 3 }],
  ]);
});

test("a chart shows the eight staff members with the most tasks", () => {
  const names = ["I", "H", "G", "F", "E", "D", "C", "B", "A", "A"];
  const counts = countTasksByAssignee(
    names.map((assigneeName) => task({ assigneeName })),
    "all",
    NOW,
  );
  expect(counts.map(({ label }) => label).join("")).toBe("AIHGFEDC");
});
