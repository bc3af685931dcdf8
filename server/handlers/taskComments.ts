import { defineHandlers } from "@server/api/defineHandlers";
import { taskMemberIds, taskTitle } from "@server/business/tasks";
import { Refusal } from "@server/store/refusal";
import type { taskCommentOperations } from "@/contract/taskComments";

/** All users who see a task can comment on it. */
export const taskComments = defineHandlers<typeof taskCommentOperations>({
  "taskComments.list": {
    right: "task:view",
    run: ({ firm }, { taskId }) => {
      firm.getOrThrow("tasks", taskId);
      return { items: firm.list("taskComments", { taskId }) };
    },
  },
  "taskComments.create": {
    right: "task:view",
    run: ({ firm, caller, live }, { taskId, body }) => {
      const task = firm.getOrThrow("tasks", taskId);
      const { name: title } = task;
      const comment = firm.add(
        "taskComments",
        { taskId, body, authorId: caller.id, pinned: false },
        { summary: `commented on the task ${taskTitle(firm, task)}` },
      );
      live.sendNotification(
        [...taskMemberIds(task)].filter((id) => id !== caller.id),
        {
          kind: "task.comment",
          title: `${caller.displayName} on ${title}`,
          body,
          target: { kind: "task", taskId, title },
        },
      );
      return comment;
    },
  },
  "taskComments.setPinned": {
    right: "task:view",
    run: ({ firm }, { id, pinned }) => {
      const task = firm.getOrThrow("tasks", firm.getOrThrow("taskComments", id).taskId);
      const summary = `${pinned ? "pinned" : "unpinned"} a comment on the task ${taskTitle(firm, task)}`;
      return firm.edit("taskComments", id, { pinned }, { summary });
    },
  },
  "taskComments.delete": {
    right: "task:view",
    run: ({ firm, caller }, { id }) => {
      if (firm.getOrThrow("taskComments", id).authorId !== caller.id) {
        throw new Refusal("forbidden", "Only the author of a comment can delete it.");
      }
      firm.remove("taskComments", id);
      return {};
    },
  },
});
