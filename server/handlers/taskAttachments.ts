import { defineHandlers } from "@server/api/defineHandlers";
import { Refusal } from "@server/store/refusal";
import type { taskAttachmentOperations } from "@/contract/taskAttachments";

export const taskAttachments = defineHandlers<typeof taskAttachmentOperations>({
  "taskAttachments.list": {
    right: "task:view",
    run: ({ firm }, { taskId, expenseId }) => {
      firm.getOrThrow("tasks", taskId);
      // Receipts are listed with their expense, not with the task's other files.
      const files = firm.list("taskAttachments", { taskId });
      return { items: files.filter((file) => file.expenseId === expenseId) };
    },
  },
  "taskAttachments.upload": {
    right: "task:edit",
    run: ({ firm }, { taskId, expenseId, ...file }) => {
      if (expenseId && firm.getOrThrow("taskExpenses", expenseId).taskId !== taskId) {
        throw new Refusal("validation_failed", "This expense belongs to another task.");
      }
      return firm.runInTransaction(() =>
        firm.add("taskAttachments", { ...firm.files.save(file), taskId, expenseId }),
      );
    },
  },
  "taskAttachments.get": {
    right: "task:view",
    run: ({ firm }, { id }) => firm.files.getOrThrow(firm.getOrThrow("taskAttachments", id).id),
  },
  "taskAttachments.delete": {
    right: "task:edit",
    run: ({ firm }, { id }) =>
      firm.runInTransaction(() => {
        firm.files.delete(firm.remove("taskAttachments", id).id);
        return {};
      }),
  },
});
