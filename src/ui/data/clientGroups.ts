import { keepPreviousData, useQuery } from "@tanstack/react-query";
import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { byId, useChange } from "./engine/useChange";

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

/** Every group with its figures, by name. */
export const useClientGroups = () =>
  useQuery({ queryKey: ["clientGroups", "list"], queryFn: clientGroupsHttpSource.list });
export const useClientGroup = (groupId: string) =>
  useById(["clientGroups", "detail"], clientGroupsHttpSource.get, groupId);
export const useClientGroupStats = (groupId: string) =>
  useById(["clientGroups", "stats"], clientGroupsHttpSource.getStats, groupId);
export const useClientGroupMembers = (groupId?: string) =>
  useById(["clientGroups", "members"], clientGroupsHttpSource.listMembers, groupId);
export const useClientGroupPortalContacts = (groupId: string) =>
  useById(["clientGroups", "portalContacts"], clientGroupsHttpSource.listPortalContacts, groupId);

/** The clients who can still join a group. Those of the last search stay until the next ones are there. */
export const useUngroupedClients = (search: string) =>
  useQuery({
    queryKey: ["clientGroups", "ungroupedClients", search],
    queryFn: () => clientGroupsHttpSource.listUngroupedClients(search),
    placeholderData: keepPreviousData,
  });

export const useCreateClientGroup = () => useChange("clientGroups.create");
export const useUpdateClientGroup = () => useChange("clientGroups.update");
export const useDeleteClientGroup = () => useChange("clientGroups.delete", byId, { isAwaited: false });
export const useLinkClientsToGroup = () => useChange("clientGroups.linkClients");
export const useUnlinkClientFromGroup = () => useChange("clientGroups.unlinkClient");
export const useCreateClientGroupPortalContact = () => useChange("clientGroups.createPortalContact");
export const useDeleteClientGroupPortalContact = () => useChange("clientGroups.deletePortalContact", byId);

/** Groups hold their category's name, not its id. */
export const useClientGroupCategories = () =>
  useQuery({
    queryKey: ["clientGroupCategories", "list"],
    queryFn: async () => (await callApi("clientGroupCategories.list", {})).items,
  });
export const useCreateClientGroupCategory = () =>
  useChange("clientGroupCategories.create", (send, name: string) => send({ name }));
