import type { RendererInput } from "@/contract/registry";
import { callApi } from "./api/callApi";
import { sendId, useApiMutation } from "./api/useApiMutation";
import { useQueryById } from "./api/useQueryById";

export const clientAssigneesHttpSource = {
  list: async (clientId: string) => (await callApi("clientAssignees.list", { clientId })).items,
  /** Returns the clients that a staff member is assigned to. */
  listByUser: async (userId: string) => (await callApi("clientAssignees.listByUser", { userId })).items,
  add: (input: RendererInput<"clientAssignees.add">) => callApi("clientAssignees.add", input),
};

/** The staff members assigned to a client, in all roles. */
export const useClientAssignees = (clientId: string) =>
  useQueryById(["clientAssignees"], clientAssigneesHttpSource.list, clientId);

/** The clients that a staff member is assigned to, in all roles. */
export const useUserClientAssignments = (userId: string) =>
  useQueryById(["clientAssignees", "byUser"], clientAssigneesHttpSource.listByUser, userId);

export const useAddClientAssignee = () => useApiMutation("clientAssignees.add");
export const useRemoveClientAssignee = () => useApiMutation("clientAssignees.remove", sendId);
