import { useQuery } from "@tanstack/react-query";
import { callApi } from "./api/callApi";
import { sendId, useApiMutation } from "./api/useApiMutation";

const rolesHttpSource = { list: () => callApi("roles.list", {}) };

/** The firm's roles with their permissions. */
export const useRoles = () => useQuery({ queryKey: ["team", "roles"], queryFn: rolesHttpSource.list });

export const useCreateRole = () => useApiMutation("roles.create");
export const useUpdateRole = () => useApiMutation("roles.update");
export const useDeleteRole = () => useApiMutation("roles.delete", sendId);
