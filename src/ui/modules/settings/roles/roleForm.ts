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
};

interface Granted {
  scope: RoleGrantScope;
  granted: readonly string[];
}

export function grantedBy(permissions: Role["permissions"]): Granted {
  const scopes = roleDefaultsOf({ permissions });
  return { scope: Object.values(scopes)[0] ?? roleGrantScopes[0], granted: Object.keys(scopes) };
}

/**
 * What a save makes of the role as it is stored by now: what was ticked and unticked here, on top of what somebody
 * else has changed since the form was filled.
 */
export function grantsToSave(stored: Granted, before: Granted, after: Granted): RoleGrant[] {
  const taken = before.granted.filter((key) => !after.granted.includes(key));
  const added = after.granted.filter((key) => !before.granted.includes(key));
  const granted = new Set([...stored.granted.filter((key) => !taken.includes(key)), ...added]);
  const { scope } = after.scope === before.scope ? stored : after;
  return [...granted].map((key) => {
    const [module, action] = key.split(":");
    return { module, action, scope };
  });
}
