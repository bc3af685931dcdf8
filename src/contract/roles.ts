import { roleGrantScopes } from "./constants/roles";
import {
  boolean,
  editableFields,
  emptyOutputSchema,
  type Infer,
  idSchema,
  listOf,
  madeOf,
  mapOf,
  object,
  oneOf,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

export const roleGrantScopeSchema = oneOf(roleGrantScopes);
/** A permission without its scope, such as "edit" in the module "leads". */
export const permissionFields = { module: text({ min: 1, max: 100 }), action: text({ min: 1, max: 50 }) };

export const roleGrantSchema = object({ ...permissionFields, scope: roleGrantScopeSchema.default("all") });
export type RoleGrant = Infer<typeof roleGrantSchema>;

export const roleSchema = object({
  id: uuid(),
  /** Staff data refers to roles by name, so system roles can't be renamed. */
  name: text(),
  description: text().nullable(),
  /** Whether the role is one of the four that every firm starts with. */
  isSystem: boolean(),
  /** The granted scopes, by module and then by action. */
  permissions: mapOf(mapOf(roleGrantScopeSchema)),
});
export type Role = Infer<typeof roleSchema>;

const roleFields = { name: text({ min: 1, max: 100 }), description: text({ max: 500 }).optional() };
/** All permissions of the role. An update replaces the stored ones. */
const grants = listOf(roleGrantSchema, { max: 2000 });

export const createRoleInputSchema = object({ ...roleFields, grants });
export const updateRoleInputSchema = object({
  ...editableFields(roleFields),
  id: uuid(),
  grants,
  madeOf: madeOf(),
});

export const roleOperations = {
  "roles.list": get("/v1/roles", emptyOutputSchema, listOf(roleSchema)),
  "roles.create": post("/v1/roles", createRoleInputSchema, roleSchema),
  "roles.update": post("/v1/roles/update", updateRoleInputSchema, roleSchema),
  "roles.delete": post("/v1/roles/delete", idSchema, emptyOutputSchema),
};
