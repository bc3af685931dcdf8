import { defineHandlers, deleteHandler } from "@server/api/defineHandlers";
import type { Firm } from "@server/store/firm";
import type { TaskChecklistItem, taskChecklistItemOperations } from "@/contract/taskChecklistItems";

const listChecklistItems = (firm: Firm, taskId: string) => {
  firm.getOrThrow("tasks", taskId);
  return firm.list("taskChecklistItems", { taskId });
};

function setCompleted(firm: Firm, { id, taskId, title }: TaskChecklistItem, completed: boolean) {
  const summary = `${completed ? "ticked" : "unticked"} ${title} on the checklist of ${firm.nameOf("tasks", taskId)}`;
  return firm.edit("taskChecklistItems", id, { completed }, { summary });
}

export const taskChecklistItems = defineHandlers<typeof taskChecklistItemOperations>({
  "taskChecklistItems.list": {
    right: "task:view",
    run: ({ firm }, { taskId }) => ({ items: listChecklistItems(firm, taskId) }),
  },
  "taskChecklistItems.create": {
    right: "task:edit",
    run: ({ firm }, { taskId, title }) => {
      const sortOrder = (listChecklistItems(firm, taskId).at(-1)?.sortOrder ?? 0) + 1;
      return firm.add("taskChecklistItems", { taskId, title, completed: false, sortOrder });
    },
  },
  "taskChecklistItems.update": {
    right: "task:edit",
    run: ({ firm }, { id, title, completed }) => {
      const item = firm.edit("taskChecklistItems", id, { title });
      return completed === undefined ? item : setCompleted(firm, item, completed);
    },
  },
  "taskChecklistItems.markAll": {
    right: "task:edit",
    run: ({ firm }, { taskId, completed }) =>
      firm.runInTransaction(() => ({
        items: listChecklistItems(firm, taskId).map((item) => setCompleted(firm, item, completed)),
      })),
  },
  "taskChecklistItems.delete": deleteHandler("task:edit", "taskChecklistItems"),
});
