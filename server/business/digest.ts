import type { Desk } from "@server/door/answers";
import { maySignIn } from "@server/door/rights";
import type { WholeFirm } from "@server/store/firm";
import type { TaskRecord } from "@server/store/tables/tasks";
import { OPEN } from "@/rules/tasks/isOpen";
import { tellFromKavlo } from "./messages";
import { peopleOf } from "./tasks";

/** Brings everybody the cards of what he has to finish today. */
export function sendDigests(desk: Desk, firm: WholeFirm): void {
  const today = desk.clock.today();
  const due = firm.list("tasks", { status: OPEN }).filter(({ targetDate }) => targetDate === today);
  for (const { id } of firm.list("staff").filter(maySignIn)) {
    const own = due.filter((task) => peopleOf(task).has(id));
    if (own.length > 0) sendDigest(desk, firm, id, own);
  }
}

/** On the day on which all clients' returns are due, a partner may have thousands: nobody reads so many cards. */
const MOST_CARDS = 50;

export function sendDigest(desk: Desk, firm: WholeFirm, userId: string, due: readonly TaskRecord[]): void {
  const taskIds = due.slice(0, MOST_CARDS).map(({ id }) => id);
  const count = due.length > 1 ? `${due.length} tasks are due today.` : "One task is due today.";
  const rest =
    due.length > MOST_CARDS ? ` Here are ${MOST_CARDS} of them. You find all in the task list.` : "";
  tellFromKavlo(desk, firm, userId, { body: count + rest, taskIds });
}
