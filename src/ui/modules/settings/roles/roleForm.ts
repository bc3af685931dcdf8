import { type RoleGrantScope, roleGrantScopes } from "@/contract/constants/roles";
import type { RoleGrant } from "@/contract/roles";
import { grantKey } from "@/rules/team/permissionOverrides";
import { fieldsFor, localField, type StoredFields } from "@/ui/records/fieldsFor";

export const textFields = fieldsFor<"roles.create" | "roles.update">()({ name: "", description: "" });
export const roleFields = {
  ...textFields,
  /** The scope of all permissions that the role grants. */
  scope: localField<RoleGrantScope>(roleGrantScopes[0]),
  granted: localField<string[]>([]),
  /** The stored permissions, for the `madeOf` of an update. */
  grants: localField<RoleGrant[]>([]),
};

/** Converts the fields of a role from the server to those of the form. */
export const toRoleFormFields = ({ grants, ...stored }: StoredFields<typeof roleFields>) => ({
  ...stored,
  ...(Array.isArray(grants) && {
    scope: grants[0]?.scope ?? roleGrantScopes[0],
    granted: grants.map(grantKey).sort(),
    grants,
  }),
});

export const toRoleGrants = ({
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
