import { randomUUID } from "node:crypto";
import { defineHandlers } from "@server/api/defineHandlers";
import { checkTaskMembers } from "@server/business/tasks";
import { addTodo } from "@server/business/todos";
import { checkDates } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import { initialsOf } from "@server/store/identifiers";
import { Refusal } from "@server/store/refusal";
import type { TodoRecord } from "@server/store/tables/todos";
import type { TodoStatus } from "@/contract/constants/todos";
import type { Input } from "@/contract/registry";
import type { Todo, todoOperations } from "@/contract/todos";
import { firstDueDate, nextDueDate } from "@/rules/todos/recurrence";

/** Adds to to-dos what others are called that they name. */
function describer(firm: Firm): (todo: TodoRecord) => Todo {
  const clients = firm.namesById("clients");
  const staff = firm.namesById("staff");
  return ({ assigneeIds, number, isFollowed, ...todo }) => ({
    clientName: clients.get(todo.clientId ?? "") ?? null,
    assignees: assigneeIds.map((userId) => {
      const displayName = staff.get(userId) ?? "";
      return { userId, displayName, initials: initialsOf(displayName) };
    }),
    ...todo,
  });
}
const describe = (firm: Firm, todo: TodoRecord): Todo => describer(firm)(todo);

type Filter = NonNullable<Input<"todos.list">["filter"]>;
const LISTS: Record<Filter, { status: TodoStatus; holds?: (todo: TodoRecord) => boolean }> = {
  my: { status: "open" },
  important: { status: "open", holds: ({ important }) => important },
  recurring_master: { status: "open", holds: ({ recurrence }) => recurrence.enabled },
  completed: { status: "completed" },
  deleted: { status: "deleted" },
};

/** What has no day comes after all that has one. */
const dueDay = ({ dueDate }: Todo) => dueDate ?? "~";
const byDueDay = (one: Todo, other: Todo) =>
  Number(dueDay(one) > dueDay(other)) - Number(dueDay(one) < dueDay(other));

function checkTimes({ dueDate, recurrence }: Pick<Input<"todos.update">, "dueDate" | "recurrence">): void {
  checkDates({ dueDate: dueDate || undefined, endsDate: recurrence?.endsDate || undefined });
  if (recurrence?.enabled && !recurrence.frequency) {
    throw new Refusal("validation_failed", "Choose how often the to-do repeats.");
  }
}

/** A to-do is for whoever made it and whom it was given to, and for nobody else. */
export const todos = defineHandlers<typeof todoOperations>({
  "todos.list": {
    right: "member",
    run: ({ firm }, { filter, search = "", clientId, assigneeId, dueDate }) => {
      const { status, holds = () => true } = LISTS[filter];
      const words = search.toLowerCase().split(/\s+/).filter(Boolean);
      const isMeant = (todo: Todo) => {
        const text = `${todo.title}\n${todo.tag ?? ""}\n${todo.clientName ?? ""}`.toLowerCase();
        return words.every((word) => text.includes(word));
      };
      const items = firm
        .list("todos", { status, assigneeIds: assigneeId })
        .filter(holds)
        .filter((todo) => !clientId || todo.clientId === clientId)
        .filter((todo) => !dueDate || todo.dueDate === dueDate)
        .map(describer(firm))
        .filter(isMeant);
      return { items: items.sort(byDueDay) };
    },
  },
  "todos.create": {
    right: "member",
    run: ({ firm, caller, clock }, { assigneeIds, ...fields }) => {
      checkTimes(fields);
      const todo = {
        ...fields,
        dueDate: fields.dueDate || firstDueDate(fields.recurrence ?? {}, clock.today()),
        assigneeIds: checkTaskMembers(firm, assigneeIds),
        createdBy: caller.id,
      };
      return describe(firm, addTodo(firm, todo));
    },
  },
  "todos.update": {
    right: "member",
    run: ({ firm }, { id, assigneeIds, ...changes }) => {
      const before = firm.getOrThrow("todos", id);
      const recurrence = { ...before.recurrence, ...changes.recurrence };
      checkTimes({ ...changes, recurrence });
      const people = assigneeIds && checkTaskMembers(firm, assigneeIds, before.assigneeIds);
      return describe(firm, firm.edit("todos", id, { ...changes, recurrence, assigneeIds: people }));
    },
  },
  "todos.complete": {
    right: "member",
    run: ({ firm, clock }, { id }) =>
      firm.runInTransaction(() => {
        const todo = firm.getOrThrow("todos", id);
        if (todo.status === "deleted") {
          throw new Refusal("conflict", `"${todo.title}" was deleted. It stands under "Deleted".`);
        }
        // Somebody else was faster.
        if (todo.status === "completed") return describe(firm, todo);
        const dueDate = todo.isFollowed
          ? undefined
          : nextDueDate(todo.recurrence, todo.dueDate ?? clock.today(), todo.number);
        if (dueDate) {
          // Whoever completes it may not see its client, and some of its people may have left.
          firm.unrestricted.write("todos", {
            ...todo,
            id: randomUUID(),
            dueDate,
            number: todo.number + 1,
            createdAt: clock.now(),
            updatedAt: clock.now(),
          });
        }
        const completed = { status: "completed", isFollowed: todo.isFollowed || !!dueDate } as const;
        const logDetails = { happened: "completed", summary: `completed the to-do ${todo.title}` };
        return describe(firm, firm.edit("todos", id, completed, logDetails));
      }),
  },
  "todos.delete": {
    right: "member",
    run: ({ firm }, { id }) => {
      const { title } = firm.getOrThrow("todos", id);
      const logDetails = { happened: "deleted", summary: `deleted the to-do ${title}` };
      firm.edit("todos", id, { status: "deleted" }, logDetails);
      return {};
    },
  },
  "todos.restore": {
    right: "member",
    run: ({ firm }, { id }) => {
      const { title } = firm.getOrThrow("todos", id);
      const logDetails = { happened: "restored", summary: `restored the to-do ${title}` };
      return describe(firm, firm.edit("todos", id, { status: "open" }, logDetails));
    },
  },
});
