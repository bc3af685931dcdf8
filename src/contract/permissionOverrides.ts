import { overrideEffects } from "./constants/roles";
import { type Infer, idSchema, listOf, madeOf, mapOf, object, oneOf, uuid } from "./fields";
import { get, post } from "./operation";
import { permissionFields, roleGrantScopeSchema } from "./roles";

/** Grants a permission to one staff member or revokes it, whatever their role grants. */
export const permissionOverrideEntrySchema = object({
  ...permissionFields,
  effect: oneOf(overrideEffects),
  scope: roleGrantScopeSchema.optional(),
}).refine(({ effect, scope }) => effect !== "grant" || scope !== undefined, {
  message: "scope is required for a grant override",
  path: ["scope"],
});
export type PermissionOverrideEntry = Infer<typeof permissionOverrideEntrySchema>;

export const getPermissionOverridesOutputSchema = object({
  /** The staff member's id. */
  id: uuid(),
  /** The scopes that the role grants. The keys are "module:action". */
  roleDefaults: mapOf(roleGrantScopeSchema),
  overrides: listOf(permissionOverrideEntrySchema),
});
/** Replaces all overrides of the staff member. */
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
