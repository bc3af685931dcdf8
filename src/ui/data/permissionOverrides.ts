import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { useChange } from "./engine/useChange";

const permissionOverridesHttpSource = {
  get: (id: string) => callApi("permissionOverrides.get", { id }),
};

/** What a member may do by his role, and what was granted to him or taken from him alone. */
export const usePermissionOverrides = (employeeId?: string) =>
  useById(["team", "permissions"], permissionOverridesHttpSource.get, employeeId);

/** Replaces all of a member's overrides. */
export const useUpdatePermissionOverrides = () => useChange("permissionOverrides.update");
