import { useQuery } from "@tanstack/react-query";
import type { PageInput } from "@/contract/registry";
import { callApi } from "./engine/callApi";
import { useChange } from "./engine/useChange";

const rolesHttpSource = {
  list: () => callApi("roles.list", {}),
  create: (input: PageInput<"roles.create">) => callApi("roles.create", input),
  update: (input: PageInput<"roles.update">) => callApi("roles.update", input),
  remove: (id: string) => callApi("roles.delete", { id }),
};

/** The firm's roles, each with what it grants. */
export const useRoles = () => useQuery({ queryKey: ["team", "roles"], queryFn: rolesHttpSource.list });

export const useCreateRole = () => useChange(rolesHttpSource.create, "roles");
export const useUpdateRole = () => useChange(rolesHttpSource.update, "roles");
export const useDeleteRole = () => useChange(rolesHttpSource.remove, "roles");
