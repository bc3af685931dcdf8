import { useQuery } from "@tanstack/react-query";
import { callApi } from "./engine/callApi";
import { byId, useChange } from "./engine/useChange";

const rolesHttpSource = { list: () => callApi("roles.list", {}) };

/** The firm's roles, each with what it grants. */
export const useRoles = () => useQuery({ queryKey: ["team", "roles"], queryFn: rolesHttpSource.list });

export const useCreateRole = () => useChange("roles.create");
export const useUpdateRole = () => useChange("roles.update");
export const useDeleteRole = () => useChange("roles.delete", byId);
