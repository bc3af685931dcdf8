import { overrideEffects } from "./choices/roles";
import { idSchema, listOf, madeOf, mapOf, object, oneOf, type Read, uuid } from "./fields";
import { get, post } from "./operation";
import { permissionFields, roleGrantScopeSchema } from "./roles";

/** Gives a member a permission, or takes it away, whatever the role says. */
export const permissionOverrideEntrySchema = object({
  ...permissionFields,
  effect: oneOf(overrideEffects),
  scope: roleGrantScopeSchema.optional(),
}).refine(({ effect, scope }) => effect !== "grant" || scope !== undefined, {
  message: "scope is required for a grant override",
  path: ["scope"],
});
export type PermissionOverrideEntry = Read<typeof permissionOverrideEntrySchema>;

export const getPermissionOverridesOutputSchema = object({
  /** The member. */
  id: uuid(),
  /** What the role grants: scopes by "module:action". */
  roleDefaults: mapOf(roleGrantScopeSchema),
  overrides: listOf(permissionOverrideEntrySchema),
});
/** Replaces all of the member's overrides. */
export const updatePermissionOverridesInputSchema = object({
  id: uuid(),
  overrides: listOf(permissionOverrideEntrySchema, { max: 2000 }),
  madeOf: madeOf(),
});

export const permissionOverrideOperations = {
  "permissionOverrides.get": get("/v1/team/permissions", idSchema, getPermissionOverridesOutputSchema),
  "permissionOverrides.update": post(
    "/v1/team/permissions/update",
    updatePermissionOverridesInputSchema,
    getPermissionOverridesOutputSchema,
  ),
};
