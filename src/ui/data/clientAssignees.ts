import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { byId, useChange } from "./engine/useChange";

export const clientAssigneesHttpSource = {
  list: async (clientId: string) => (await callApi("clientAssignees.list", { clientId })).items,
  /** The clients that one member of staff is assigned to. */
  listByUser: async (userId: string) => (await callApi("clientAssignees.listByUser", { userId })).items,
  add: (input: PageInput<"clientAssignees.add">) => callApi("clientAssignees.add", input),
};

/** Those of both roles. */
export const useClientAssignees = (clientId: string) =>
  useById(["clientAssignees"], clientAssigneesHttpSource.list, clientId);

/** The clients for whom one member of staff works, or whose work he audits. */
export const useUserClientAssignments = (userId: string) =>
  useById(["clientAssignees", "byUser"], clientAssigneesHttpSource.listByUser, userId);

export const useAddClientAssignee = () => useChange("clientAssignees.add");
export const useRemoveClientAssignee = () => useChange("clientAssignees.remove", byId);
