import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import { callApi } from "./engine/callApi";
import { onNewest } from "./engine/underWay";
import { useById } from "./engine/useById";
import { useChange } from "./engine/useChange";

type Overrides = readonly PermissionOverrideEntry[];

const permissionOverridesHttpSource = {
  get: (id: string) => callApi("permissionOverrides.get", { id }),
};

/** What a member may do by his role, and what was granted to him or taken from him alone. */
export const usePermissionOverrides = (employeeId?: string) =>
  useById(["team", "permissions"], permissionOverridesHttpSource.get, employeeId);

interface OverridesChange {
  id: string;
  /** Those that the user saw. */
  seen: Overrides;
  change: (stored: Overrides) => PermissionOverrideEntry[];
}

/** Changes a member's overrides as they stand by then. */
export const useUpdatePermissionOverrides = () =>
  useChange("permissionOverrides.update", (send, { id, seen, change }: OverridesChange) =>
    onNewest(
      seen,
      async () => (await permissionOverridesHttpSource.get(id)).overrides,
      async (stored) => send({ id, overrides: change(stored), madeOf: { overrides: stored } }),
    ),
  );
