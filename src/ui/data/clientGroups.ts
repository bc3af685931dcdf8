import { keepPreviousData, useQuery } from "@tanstack/react-query";
import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { useChange } from "./engine/useChange";

const clientGroupsHttpSource = {
  list: async () => (await callApi("clientGroups.list", {})).items,
  get: (id: string) => callApi("clientGroups.get", { id }),
  getStats: (id: string) => callApi("clientGroups.stats", { id }),
  create: (input: PageInput<"clientGroups.create">) => callApi("clientGroups.create", input),
  update: (input: PageInput<"clientGroups.update">) => callApi("clientGroups.update", input),
  remove: (id: string) => callApi("clientGroups.delete", { id }),
  linkClients: (input: PageInput<"clientGroups.linkClients">) => callApi("clientGroups.linkClients", input),
  unlinkClient: (input: PageInput<"clientGroups.unlinkClient">) =>
    callApi("clientGroups.unlinkClient", input),
  listMembers: async (groupId: string) => (await callApi("clientGroups.listMembers", { groupId })).items,
  listUngroupedClients: async (q: string) =>
    (await callApi("clientGroups.listUngroupedClients", { q: q || undefined })).items,
  listPortalContacts: async (groupId: string) =>
    (await callApi("clientGroups.listPortalContacts", { groupId })).items,
  createPortalContact: (input: PageInput<"clientGroups.createPortalContact">) =>
    callApi("clientGroups.createPortalContact", input),
  deletePortalContact: (id: string) => callApi("clientGroups.deletePortalContact", { id }),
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

export const useCreateClientGroup = () => useChange(clientGroupsHttpSource.create, "client-groups");
export const useUpdateClientGroup = () => useChange(clientGroupsHttpSource.update, "client-groups");
export const useDeleteClientGroup = () =>
  useChange(clientGroupsHttpSource.remove, "client-groups", { isAwaited: false });
export const useLinkClientsToGroup = () => useChange(clientGroupsHttpSource.linkClients, "client-groups");
export const useUnlinkClientFromGroup = () => useChange(clientGroupsHttpSource.unlinkClient, "client-groups");
export const useCreateClientGroupPortalContact = () =>
  useChange(clientGroupsHttpSource.createPortalContact, "client-groups");
export const useDeleteClientGroupPortalContact = () =>
  useChange(clientGroupsHttpSource.deletePortalContact, "client-groups");

/** Groups hold their category's name, not its id. */
export const useClientGroupCategories = () =>
  useQuery({
    queryKey: ["clientGroupCategories", "list"],
    queryFn: async () => (await callApi("clientGroupCategories.list", {})).items,
  });
export const useCreateClientGroupCategory = () =>
  useChange((name: string) => callApi("clientGroupCategories.create", { name }), "settings");
