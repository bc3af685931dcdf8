import { type Todo, todoSchema } from "@/contract/todos";
import { shownAs, table } from "./table";

export interface TodoRecord extends Omit<Todo, "clientName" | "assignees"> {
  assigneeIds: string[];
  /** Which one it is of those that follow each other: 1 for the first. */
  number: number;
  /** Whether the next one has been there already. */
  isFollowed: boolean;
}

export const todoTables = {
  todos: table(shownAs<TodoRecord>(todoSchema), {
    refers: { clientId: "clients", assigneeIds: "staff" },
    sight: { people: ["createdBy", "assigneeIds"] },
    noun: "to-do",
    name: "title",
    find: ["createdBy", "status"],
    lists: ["assigneeIds"],
    order: "-createdAt",
    resource: "todos",
  }),
};
