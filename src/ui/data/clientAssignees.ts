import { useQuery } from "@tanstack/react-query";
import type { PageInput } from "@/contract/registry";
import { callApi } from "./callApi";
import { useChange } from "./queryClient";

export const clientAssigneesHttpSource = {
  list: async (clientId: string) => (await callApi("clientAssignees.list", { clientId })).items,
  /** The clients that one member of staff is assigned to. */
  listByUser: async (userId: string) => (await callApi("clientAssignees.listByUser", { userId })).items,
  add: (input: PageInput<"clientAssignees.add">) => callApi("clientAssignees.add", input),
  remove: async (id: string) => {
    await callApi("clientAssignees.remove", { id });
  },
};

const assigneesKey = (clientId: string) => ["clientAssignees", clientId];

/** Those of both roles. */
export const useClientAssignees = (clientId: string) =>
  useQuery({
    queryKey: assigneesKey(clientId),
    queryFn: () => clientAssigneesHttpSource.list(clientId),
    enabled: clientId !== "",
  });

export const useAddClientAssignee = (clientId: string) =>
  useChange(clientAssigneesHttpSource.add, { refreshes: [assigneesKey(clientId)], isAwaited: true });

export const useRemoveClientAssignee = (clientId: string) =>
  useChange(clientAssigneesHttpSource.remove, { refreshes: [assigneesKey(clientId)], isAwaited: true });
