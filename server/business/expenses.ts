import type { Firm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import { sumOf } from "@/rules/invoices/money";
import { inRupees } from "./rupees";

/** As many as a sentence has room for. */
const NAMED = 3;

/**
 * Refuses that these tasks are gone while somebody waits for money that he spent on them: nobody would see it any more.
 * Called after they were deleted, so that only who may do that reads about it.
 */
export function needPaidBack(firm: Firm, taskIds: ReadonlySet<string>): void {
  const owed = new Map<string, number[]>();
  for (const expense of firm.whole.list("taskExpenses", { taskId: taskIds })) {
    const { incurredBy, employeeId = "", taskId, amount, paid, status } = expense;
    if (incurredBy !== "Employee" || paid || status === "Rejected") continue;
    const to = `${firm.nameOf("staff", employeeId)} for "${firm.nameOf("tasks", taskId)}"`;
    owed.set(to, [...(owed.get(to) ?? []), amount]);
  }
  if (owed.size === 0) return;
  const sums = [...owed].map(([to, amounts]) => `${inRupees(sumOf(amounts))} to ${to}`);
  const others = sums.length > NAMED ? ` and ${sums.length - NAMED} more` : "";
  throw new Refusal(
    "conflict",
    `Not paid back yet: ${sums.slice(0, NAMED).join(", ")}${others}. Mark this as paid among the task's expenses first.`,
  );
}
