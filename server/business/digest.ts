import type { ServerContext } from "@server/api/defineHandlers";
import { canSignIn } from "@server/api/rights";
import type { UnrestrictedFirm } from "@server/store/firm";
import type { TaskRecord } from "@server/store/tables/tasks";
import { OPEN_TASK_STATUSES } from "@/rules/tasks/isOpen";
import { postKavloNotice } from "./messages";
import { taskMemberIds } from "./tasks";

/** Sends each staff member a chat message with the tasks that are due today. */
export function sendTaskDigests(context: ServerContext, firm: UnrestrictedFirm): void {
  const today = context.clock.today();
  const dueTasks = firm
    .list("tasks", { status: OPEN_TASK_STATUSES })
    .filter(({ targetDate }) => targetDate === today);
  for (const { id } of firm.list("staff").filter(canSignIn)) {
    const memberTasks = dueTasks.filter((task) => taskMemberIds(task).has(id));
    if (memberTasks.length > 0) sendTaskDigest(context, firm, id, memberTasks);
  }
}

/** A partner may have thousands of tasks due on one day, which are too many to show. */
const MAX_TASK_CARDS = 50;

export function sendTaskDigest(
  context: ServerContext,
  firm: UnrestrictedFirm,
  userId: string,
  dueTasks: readonly TaskRecord[],
): void {
  const taskIds = dueTasks.slice(0, MAX_TASK_CARDS).map(({ id }) => id);
  const count = dueTasks.length > 1 ? `${dueTasks.length} tasks are due today.` : "One task is due today.";
  const rest =
    dueTasks.length > MAX_TASK_CARDS
      ? ` Here are the first ${MAX_TASK_CARDS}. The task list shows all of them.`
      : "";
  postKavloNotice(context, firm, userId, { body: count + rest, taskIds });
}
