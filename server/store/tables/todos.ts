import { type Todo, todoSchema } from "@/contract/todos";
import { storedAs, table } from "./table";

export interface TodoRecord extends Omit<Todo, "clientName" | "assignees"> {
  assigneeIds: string[];
  /** The position in a series of recurring to-dos, starting at 1. */
  number: number;
  /** Whether the next to-do of the series has already been created. */
  isFollowed: boolean;
}

export const todoTables = {
  todos: table(storedAs<TodoRecord>(todoSchema), {
    references: { clientId: "clients", assigneeIds: "staff" },
    visibility: { staffFields: ["createdBy", "assigneeIds"] },
    noun: "to-do",
    name: "title",
    indexes: ["createdBy", "status"],
    lists: ["assigneeIds"],
    order: "-createdAt",
    resource: "todos",
  }),
};
