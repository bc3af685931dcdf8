import { randomUUID } from "node:crypto";
import { defineHandlers } from "@server/api/defineHandlers";
import { checkActiveMemberIds } from "@server/business/tasks";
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

/** Returns a function that adds the names of a to-do's client and assignees. */
function createTodoDescriber(firm: Firm): (todo: TodoRecord) => Todo {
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
const describe = (firm: Firm, todo: TodoRecord): Todo => createTodoDescriber(firm)(todo);

type Filter = NonNullable<Input<"todos.list">["filter"]>;
const FILTERS: Record<Filter, { status: TodoStatus; isIncluded?: (todo: TodoRecord) => boolean }> = {
  my: { status: "open" },
  important: { status: "open", isIncluded: ({ important }) => important },
  recurring_master: { status: "open", isIncluded: ({ recurrence }) => recurrence.enabled },
  completed: { status: "completed" },
  deleted: { status: "deleted" },
};

/** To-dos without a due date come last. */
const dueDateSortKey = ({ dueDate }: Todo) => dueDate ?? "~";
const compareByDueDate = (one: Todo, other: Todo) =>
  Number(dueDateSortKey(one) > dueDateSortKey(other)) - Number(dueDateSortKey(one) < dueDateSortKey(other));

function checkDatesAndRecurrence({
  dueDate,
  recurrence,
}: Pick<Input<"todos.update">, "dueDate" | "recurrence">): void {
  checkDates({ dueDate: dueDate || undefined, endsDate: recurrence?.endsDate || undefined });
  if (recurrence?.enabled && !recurrence.frequency) {
    throw new Refusal("validation_failed", "Choose how often the to-do repeats.");
  }
}

/** Only the creator and the assignees of a to-do can see it. */
export const todos = defineHandlers<typeof todoOperations>({
  "todos.list": {
    right: "anyStaff",
    run: ({ firm }, { filter, search = "", clientId, assigneeId, dueDate }) => {
      const { status, isIncluded = () => true } = FILTERS[filter];
      const searchWords = search.toLowerCase().split(/\s+/).filter(Boolean);
      const matchesSearch = (todo: Todo) => {
        const text = `${todo.title}\n${todo.tag ?? ""}\n${todo.clientName ?? ""}`.toLowerCase();
        return searchWords.every((word) => text.includes(word));
      };
      const items = firm
        .list("todos", { status, assigneeIds: assigneeId })
        .filter(isIncluded)
        .filter((todo) => !clientId || todo.clientId === clientId)
        .filter((todo) => !dueDate || todo.dueDate === dueDate)
        .map(createTodoDescriber(firm))
        .filter(matchesSearch);
      return { items: items.sort(compareByDueDate) };
    },
  },
  "todos.create": {
    right: "anyStaff",
    run: ({ firm, caller, clock }, { assigneeIds, ...fields }) => {
      checkDatesAndRecurrence(fields);
      const todo = {
        ...fields,
        dueDate: fields.dueDate || firstDueDate(fields.recurrence ?? {}, clock.today()),
        assigneeIds: checkActiveMemberIds(firm, assigneeIds),
        createdBy: caller.id,
      };
      return describe(firm, addTodo(firm, todo));
    },
  },
  "todos.update": {
    right: "anyStaff",
    run: ({ firm }, { id, assigneeIds, ...changes }) => {
      const before = firm.getOrThrow("todos", id);
      const recurrence = { ...before.recurrence, ...changes.recurrence };
      checkDatesAndRecurrence({ ...changes, recurrence });
      const newAssigneeIds = assigneeIds && checkActiveMemberIds(firm, assigneeIds, before.assigneeIds);
      return describe(firm, firm.edit("todos", id, { ...changes, recurrence, assigneeIds: newAssigneeIds }));
    },
  },
  "todos.complete": {
    right: "anyStaff",
    run: ({ firm, clock }, { id }) =>
      firm.runInTransaction(() => {
        const todo = firm.getOrThrow("todos", id);
        if (todo.status === "deleted") {
          throw new Refusal("conflict", `"${todo.title}" was deleted. You can find it under "Deleted".`);
        }
        // Another assignee may have completed it at the same time.
        if (todo.status === "completed") return describe(firm, todo);
        const dueDate = todo.isFollowed
          ? undefined
          : nextDueDate(todo.recurrence, todo.dueDate ?? clock.today(), todo.number);
        if (dueDate) {
          // Unrestricted, because the caller may not see the client, and assignees may have left the firm.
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
    right: "anyStaff",
    run: ({ firm }, { id }) => {
      const { title } = firm.getOrThrow("todos", id);
      const logDetails = { happened: "deleted", summary: `deleted the to-do ${title}` };
      firm.edit("todos", id, { status: "deleted" }, logDetails);
      return {};
    },
  },
  "todos.restore": {
    right: "anyStaff",
    run: ({ firm }, { id }) => {
      const { title } = firm.getOrThrow("todos", id);
      const logDetails = { happened: "restored", summary: `restored the to-do ${title}` };
      return describe(firm, firm.edit("todos", id, { status: "open" }, logDetails));
    },
  },
});
