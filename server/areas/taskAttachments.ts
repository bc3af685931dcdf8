import { answers } from "@server/door/answers";
import { Refusal } from "@server/store/refusal";
import type { taskAttachmentOperations } from "@/contract/taskAttachments";

export const taskAttachments = answers<typeof taskAttachmentOperations>({
  "taskAttachments.list": {
    right: "task:view",
    run: ({ firm }, { taskId, expenseId }) => {
      firm.need("tasks", taskId);
      // Receipts stand with their expense, and not among the task's own files.
      const files = firm.list("taskAttachments", { taskId });
      return { items: files.filter((file) => file.expenseId === expenseId) };
    },
  },
  "taskAttachments.upload": {
    right: "task:edit",
    run: ({ firm }, { taskId, expenseId, ...file }) => {
      if (expenseId && firm.need("taskExpenses", expenseId).taskId !== taskId) {
        throw new Refusal("validation_failed", "This expense belongs to another task.");
      }
      return firm.together(() =>
        firm.add("taskAttachments", { ...firm.files.keep(file), taskId, expenseId }),
      );
    },
  },
  "taskAttachments.get": {
    right: "task:view",
    run: ({ firm }, { id }) => firm.files.need(firm.need("taskAttachments", id).id),
  },
  "taskAttachments.delete": {
    right: "task:edit",
    run: ({ firm }, { id }) =>
      firm.together(() => {
        firm.files.drop(firm.remove("taskAttachments", id).id);
        return {};
      }),
  },
});
