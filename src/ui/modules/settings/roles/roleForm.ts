import { type RoleGrantScope, roleGrantScopes } from "@/contract/choices/roles";
import type { Role, RoleGrant } from "@/contract/roles";
import { roleDefaultsOf } from "@/rules/team/overrides";
import { fieldsFor, notSent } from "@/ui/records/fieldsFor";

export const sentFields = fieldsFor<"roles.create" | "roles.update">()({ name: "", description: "" });
export const roleFields = {
  ...sentFields,
  /** All grants of a role reach as far. */
  scope: notSent<RoleGrantScope>(roleGrantScopes[0]),
  granted: notSent<string[]>([]),
  /** As they are stored, to say what an update was made of. */
  permissions: notSent<Role["permissions"]>({}),
};

/** What the form holds of what a role grants. */
export function grantedBy(permissions: Role["permissions"]) {
  const scopes = roleDefaultsOf({ permissions });
  return {
    scope: Object.values(scopes)[0] ?? roleGrantScopes[0],
    granted: Object.keys(scopes),
    permissions,
  };
}

export const grantsOf = ({
  scope,
  granted,
}: {
  scope: RoleGrantScope;
  granted: readonly string[];
}): RoleGrant[] =>
  granted.map((key) => {
    const [module, action] = key.split(":");
    return { module, action, scope };
  });
