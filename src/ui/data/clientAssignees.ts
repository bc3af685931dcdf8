import { useQuery } from "@tanstack/react-query";
import type { PageInput } from "@/contract/registry";
import { callApi } from "./callApi";
import { useChange } from "./useChange";

export const clientAssigneesHttpSource = {
  list: async (clientId: string) => (await callApi("clientAssignees.list", { clientId })).items,
  /** The clients that one member of staff is assigned to. */
  listByUser: async (userId: string) => (await callApi("clientAssignees.listByUser", { userId })).items,
  add: (input: PageInput<"clientAssignees.add">) => callApi("clientAssignees.add", input),
  remove: async (id: string) => {
    await callApi("clientAssignees.remove", { id });
  },
};

/** Those of both roles. */
export const useClientAssignees = (clientId: string) =>
  useQuery({
    queryKey: ["clientAssignees", clientId],
    queryFn: () => clientAssigneesHttpSource.list(clientId),
    enabled: clientId !== "",
  });

export const useAddClientAssignee = () => useChange(clientAssigneesHttpSource.add, "client-assignees");
export const useRemoveClientAssignee = () => useChange(clientAssigneesHttpSource.remove, "client-assignees");
