import { useQuery } from "@tanstack/react-query";
import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { untilGone } from "./engine/deletion";
import { byId, useChange } from "./engine/useChange";

type TodosQuery = PageInput<"todos.list">;

const todoHttpSource = {
  list: async (query: TodosQuery) => (await callApi("todos.list", query)).items,
};

/** The user's to-dos, the first due first. While a search runs, those of the search before stay. */
export const useTodos = (query: TodosQuery) =>
  useQuery({
    queryKey: ["todos", "list", query],
    queryFn: () => todoHttpSource.list(query),
    placeholderData: (shown, before) =>
      (before?.queryKey[2] as TodosQuery | undefined)?.filter === query.filter ? shown : undefined,
  });

export const useCreateTodo = () => useChange("todos.create");
export const useCompleteTodo = () =>
  useChange("todos.complete", (send, id: string) => untilGone(id, send({ id })));
export const useDeleteTodo = () => useChange("todos.delete", byId);
