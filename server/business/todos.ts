import type { Firm } from "@server/store/firm";
import type { NewRecord } from "@server/store/tables";
import type { TodoRecord } from "@server/store/tables/todos";
import type { TodoRecurrence } from "@/contract/todos";

const NOT_RECURRING: TodoRecurrence = {
  enabled: false,
  frequency: null,
  startDay: null,
  endsType: null,
  endsDate: null,
  endsCount: null,
};

type NewTodo = Pick<TodoRecord, "title" | "createdBy"> &
  Partial<Omit<NewRecord<"todos">, "recurrence" | "status" | "number" | "isFollowed">> & {
    recurrence?: Partial<TodoRecurrence>;
  };

export const addTodo = (firm: Firm, todo: NewTodo): TodoRecord =>
  firm.add("todos", {
    dueDate: null,
    priority: "medium",
    tag: null,
    clientId: null,
    important: false,
    assigneeIds: [],
    ...todo,
    recurrence: { ...NOT_RECURRING, ...todo.recurrence },
    status: "open",
    number: 1,
    isFollowed: false,
  });
