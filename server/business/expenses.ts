import type { Firm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import { sumRupees } from "@/rules/invoices/money";
import { formatRupees } from "./rupees";

const MAX_LISTED_EXPENSES = 3;

/**
 * Refuses to delete tasks while an employee is still owed money for them. Call this after deleting the tasks, in the
 * same transaction, so that only callers who may delete tasks see the amounts.
 */
export function checkNoUnpaidExpenses(firm: Firm, taskIds: ReadonlySet<string>): void {
  const unpaidAmounts = new Map<string, number[]>();
  for (const expense of firm.unrestricted.list("taskExpenses", { taskId: taskIds })) {
    const { incurredBy, employeeId = "", taskId, amount, paid, status } = expense;
    if (incurredBy !== "Employee" || paid || status === "Rejected") continue;
    const recipient = `${firm.nameOf("staff", employeeId)} for "${firm.nameOf("tasks", taskId)}"`;
    unpaidAmounts.set(recipient, [...(unpaidAmounts.get(recipient) ?? []), amount]);
  }
  if (unpaidAmounts.size === 0) return;
  const listedAmounts = [...unpaidAmounts].map(
    ([to, amounts]) => `${formatRupees(sumRupees(amounts))} to ${to}`,
  );
  const others =
    listedAmounts.length > MAX_LISTED_EXPENSES
      ? ` and ${listedAmounts.length - MAX_LISTED_EXPENSES} more`
      : "";
  throw new Refusal(
    "conflict",
    `A task can't be deleted while its expenses haven't been paid back: ${listedAmounts.slice(0, MAX_LISTED_EXPENSES).join(", ")}${others}. Mark them as paid in the task first.`,
  );
}
