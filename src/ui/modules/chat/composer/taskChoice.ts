import type { ChatParticipant } from "@/contract/chat";
import type { Task } from "@/contract/tasks";
import { groupedBy } from "@/rules/groupedBy";
import { isOpen } from "@/rules/tasks/isOpen";
import { formatMonth } from "@/ui/kit/dates";

interface Wanted {
  /** Only the open tasks of this person: a colleague's own, and all of a contact's client. */
  person?: Pick<ChatParticipant, "userId" | "type">;
  /** Only this client's: in his group others are nobody's business. */
  clientId: string | null;
}

/** What may be tagged in a conversation. */
export const tasksToTag = (tasks: readonly Task[], { person, clientId }: Wanted): Task[] =>
  tasks.filter((task) => {
    if (clientId && task.clientId !== clientId) return false;
    if (!person) return true;
    const assigneeIds = task.assigneeIds ?? [task.assigneeId];
    return isOpen(task) && (person.type === "contact" || assigneeIds.includes(person.userId));
  });

const monthKey = (date: string): string => date.slice(0, 7);
/** "December 2026". Nobody has checked a task's dates. */
const monthLabel = (month: string): string =>
  /^\d{4}-(0[1-9]|1[0-2])$/.test(month) ? formatMonth(month) : month || "No date";

interface MonthGroup {
  key: string;
  label: string;
  tasks: Task[];
}

/** The tasks by the month in which they are due, else start, the earliest first. */
export function groupByMonth(tasks: readonly Task[]): MonthGroup[] {
  return [...groupedBy(tasks, ({ targetDate, startDate }) => monthKey(targetDate || startDate))]
    .sort(([one], [other]) => (one < other ? -1 : 1))
    .map(([key, ofMonth]) => ({ key, label: monthLabel(key), tasks: ofMonth }));
}
