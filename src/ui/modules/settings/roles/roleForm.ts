import { type RoleGrantScope, roleGrantScopes } from "@/contract/constants/roles";
import type { RoleGrant } from "@/contract/roles";
import { grantKey } from "@/rules/team/permissionOverrides";
import { fieldsFor, localField, type StoredFields } from "@/ui/records/fieldsFor";

export const sentFields = fieldsFor<"roles.create" | "roles.update">()({ name: "", description: "" });
export const roleFields = {
  ...sentFields,
  /** All grants of a role reach as far. */
  scope: localField<RoleGrantScope>(roleGrantScopes[0]),
  granted: localField<string[]>([]),
  /** As they are stored, to say what an update was made of. */
  grants: localField<RoleGrant[]>([]),
};

/** What the form holds of what a role grants. */
export const filledBy = ({ grants, ...stored }: StoredFields<typeof roleFields>) => ({
  ...stored,
  ...(Array.isArray(grants) && {
    scope: grants[0]?.scope ?? roleGrantScopes[0],
    granted: grants.map(grantKey).sort(),
    grants,
  }),
});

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
