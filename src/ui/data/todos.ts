import { useQuery } from "@tanstack/react-query";
import type { RendererInput } from "@/contract/registry";
import { callApi } from "./api/callApi";
import { succeedIfRemoved } from "./api/deletion";
import { sendId, useApiMutation } from "./api/useApiMutation";

type TodosQuery = RendererInput<"todos.list">;

const todoHttpSource = {
  list: async (query: TodosQuery) => (await callApi("todos.list", query)).items,
};

/** The user's to-dos, sorted by due date. During a search, the previous results stay visible. */
export const useTodos = (query: TodosQuery) =>
  useQuery({
    queryKey: ["todos", "list", query],
    queryFn: () => todoHttpSource.list(query),
    placeholderData: (shown, before) =>
      (before?.queryKey[2] as TodosQuery | undefined)?.filter === query.filter ? shown : undefined,
  });

export const useCreateTodo = () => useApiMutation("todos.create");
export const useCompleteTodo = () =>
  useApiMutation("todos.complete", (send, id: string) => succeedIfRemoved(id, send({ id })));
export const useDeleteTodo = () => useApiMutation("todos.delete", sendId);
