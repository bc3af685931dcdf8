import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import { callApi } from "./api/callApi";
import { retryOnConflict } from "./api/runningChanges";
import { useApiMutation } from "./api/useApiMutation";
import { useQueryById } from "./api/useQueryById";

type Overrides = readonly PermissionOverrideEntry[];

const permissionOverridesHttpSource = {
  get: (id: string) => callApi("permissionOverrides.get", { id }),
};

/** The permissions of a staff member's role, and the overrides that apply only to this person. */
export const usePermissionOverrides = (employeeId?: string) =>
  useQueryById(["team", "permissions"], permissionOverridesHttpSource.get, employeeId);

interface OverridesChange {
  id: string;
  /** The overrides that the user saw while editing. */
  original: Overrides;
  change: (stored: Overrides) => PermissionOverrideEntry[];
}

/** Applies the change to the latest stored overrides. */
export const useUpdatePermissionOverrides = () =>
  useApiMutation("permissionOverrides.update", (send, { id, original, change }: OverridesChange) =>
    retryOnConflict(
      original,
      async () => (await permissionOverridesHttpSource.get(id)).overrides,
      async (stored) => send({ id, overrides: change(stored), madeOf: { overrides: stored } }),
    ),
  );
