import { keepPreviousData, useQuery } from "@tanstack/react-query";
import { callApi } from "./api/callApi";
import { sendId, useApiMutation } from "./api/useApiMutation";
import { useQueryById } from "./api/useQueryById";

const clientGroupsHttpSource = {
  list: async () => (await callApi("clientGroups.list", {})).items,
  get: (id: string) => callApi("clientGroups.get", { id }),
  getStats: (id: string) => callApi("clientGroups.stats", { id }),
  listMembers: async (groupId: string) => (await callApi("clientGroups.listMembers", { groupId })).items,
  listUngroupedClients: async (q: string) =>
    (await callApi("clientGroups.listUngroupedClients", { q: q || undefined })).items,
  listPortalContacts: async (groupId: string) =>
    (await callApi("clientGroups.listPortalContacts", { groupId })).items,
};

/** All client groups with their figures, sorted by name. */
export const useClientGroups = () =>
  useQuery({ queryKey: ["clientGroups", "list"], queryFn: clientGroupsHttpSource.list });
export const useClientGroup = (groupId: string) =>
  useQueryById(["clientGroups", "detail"], clientGroupsHttpSource.get, groupId);
export const useClientGroupStats = (groupId: string) =>
  useQueryById(["clientGroups", "stats"], clientGroupsHttpSource.getStats, groupId);
export const useClientGroupMembers = (groupId?: string) =>
  useQueryById(["clientGroups", "members"], clientGroupsHttpSource.listMembers, groupId);
export const useClientGroupPortalContacts = (groupId: string) =>
  useQueryById(["clientGroups", "portalContacts"], clientGroupsHttpSource.listPortalContacts, groupId);

/** Clients that don't belong to a group yet. The previous results stay visible until the new ones are loaded. */
export const useUngroupedClients = (search: string) =>
  useQuery({
    queryKey: ["clientGroups", "ungroupedClients", search],
    queryFn: () => clientGroupsHttpSource.listUngroupedClients(search),
    placeholderData: keepPreviousData,
  });

export const useCreateClientGroup = () => useApiMutation("clientGroups.create");
export const useUpdateClientGroup = () => useApiMutation("clientGroups.update");
export const useDeleteClientGroup = () =>
  useApiMutation("clientGroups.delete", sendId, { waitsForRefresh: false });
export const useLinkClientsToGroup = () => useApiMutation("clientGroups.linkClients");
export const useUnlinkClientFromGroup = () => useApiMutation("clientGroups.unlinkClient");
export const useCreateClientGroupPortalContact = () => useApiMutation("clientGroups.createPortalContact");
export const useDeleteClientGroupPortalContact = () =>
  useApiMutation("clientGroups.deletePortalContact", sendId);

/** Client groups store the category's name, not its id. */
export const useClientGroupCategories = () =>
  useQuery({
    queryKey: ["clientGroupCategories", "list"],
    queryFn: async () => (await callApi("clientGroupCategories.list", {})).items,
  });
export const useCreateClientGroupCategory = () =>
  useApiMutation("clientGroupCategories.create", (send, name: string) => send({ name }));
