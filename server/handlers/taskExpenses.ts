import { defineHandlers, deleteHandler } from "@server/api/defineHandlers";
import { getWithRightOrThrow } from "@server/api/recordAccess";
import { checkNotDecidingForSelf } from "@server/api/rights";
import { checkDates } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import type { RecordOf } from "@server/store/tables";
import type { TaskExpense, taskExpenseOperations } from "@/contract/taskExpenses";
import { sumRupees } from "@/rules/invoices/money";

/** Adds the employee's name and the number of receipts. */
function describe(firm: Firm, expenses: RecordOf<"taskExpenses">[]): TaskExpense[] {
  const staff = firm.namesById("staff");
  const receipts = firm.list("taskAttachments", { expenseId: new Set(expenses.map(({ id }) => id)) });
  return expenses.map((expense) => ({
    ...expense,
    employeeName: staff.get(expense.employeeId ?? ""),
    attachmentCount: receipts.filter(({ expenseId }) => expenseId === expense.id).length,
  }));
}

export const taskExpenses = defineHandlers<typeof taskExpenseOperations>({
  "taskExpenses.list": {
    right: "task:view",
    run: ({ firm }, { taskId }) => {
      const { serviceId = "" } = firm.getOrThrow("tasks", taskId);
      const expenses = firm.list("taskExpenses", { taskId });
      const countedAmounts = expenses
        .filter(({ status }) => status !== "Rejected")
        .map(({ amount }) => amount);
      return {
        items: describe(firm, expenses),
        budgetAmount: firm.detailsById("services", "maxBudget").get(serviceId)?.maxBudget ?? 0,
        actualAmount: sumRupees(countedAmounts),
      };
    },
  },
  "taskExpenses.create": {
    right: "task:edit",
    run: ({ firm, caller, clock }, fields) => {
      checkDates({ expenseDate: fields.expenseDate }, clock.today());
      // If no employee was chosen, the expense belongs to the caller. Otherwise they could approve their own expense.
      const employeeId = fields.employeeId ?? (fields.incurredBy === "Employee" ? caller.id : undefined);
      const expense = firm.add("taskExpenses", { ...fields, employeeId, status: "Pending", paid: false });
      return describe(firm, [expense])[0];
    },
  },
  "taskExpenses.update": {
    right: "task:edit",
    run: (request, { id, status, paid }) => {
      const { firm, caller } = request;
      const { employeeId } = firm.getOrThrow("taskExpenses", id);
      checkNotDecidingForSelf(caller, employeeId, "approve your own expenses or mark them as paid");
      if (status) getWithRightOrThrow(request, "task:approve", "taskExpenses", id);
      return describe(firm, [firm.edit("taskExpenses", id, { status, paid })])[0];
    },
  },
  "taskExpenses.delete": deleteHandler("task:edit", "taskExpenses"),
});
