import type { ChatParticipant } from "@/contract/chat";
import type { Task } from "@/contract/tasks";
import { groupBy } from "@/rules/groupBy";
import { isOpen } from "@/rules/tasks/isOpen";
import { formatMonth } from "@/ui/kit/dates";

interface TaggableTaskFilter {
  /** Only the open tasks of this participant: the tasks of a staff member, or those of a contact's client. */
  participant?: Pick<ChatParticipant, "userId" | "type">;
  /** Only tasks of this client, so that a client group doesn't see tasks of other clients. */
  clientId: string | null;
}

/** Returns the tasks that can be tagged in a conversation. */
export const filterTaggableTasks = (
  tasks: readonly Task[],
  { participant, clientId }: TaggableTaskFilter,
): Task[] =>
  tasks.filter((task) => {
    if (clientId && task.clientId !== clientId) return false;
    if (!participant) return true;
    const assigneeIds = task.assigneeIds ?? [task.assigneeId];
    return isOpen(task) && (participant.type === "contact" || assigneeIds.includes(participant.userId));
  });

const monthKey = (date: string): string => date.slice(0, 7);
/** "December 2026" for "2026-12". A task's date can be any text, which is shown unchanged. */
const monthLabel = (month: string): string =>
  /^\d{4}-(0[1-9]|1[0-2])$/.test(month) ? formatMonth(month) : month || "No date";

interface MonthGroup {
  key: string;
  label: string;
  tasks: Task[];
}

/** Groups tasks by the month of their target date, or else of their start date. The earliest month comes first. */
export function groupByMonth(tasks: readonly Task[]): MonthGroup[] {
  return [...groupBy(tasks, ({ targetDate, startDate }) => monthKey(targetDate || startDate))]
    .sort(([first], [second]) => (first < second ? -1 : 1))
    .map(([key, monthTasks]) => ({ key, label: monthLabel(key), tasks: monthTasks }));
}
