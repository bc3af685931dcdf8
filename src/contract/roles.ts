import { roleGrantScopes } from "./choices/roles";
import {
  boolean,
  editable,
  emptyOutputSchema,
  idSchema,
  listOf,
  madeOf,
  mapOf,
  object,
  oneOf,
  type Read,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

export const roleGrantScopeSchema = oneOf(roleGrantScopes);
/** What a permission is for, such as "leads" and "edit". */
export const permissionFields = { module: text({ min: 1, max: 100 }), action: text({ min: 1, max: 50 }) };

export const roleGrantSchema = object({ ...permissionFields, scope: roleGrantScopeSchema.default("all") });
export type RoleGrant = Read<typeof roleGrantSchema>;

export const roleSchema = object({
  id: uuid(),
  /** Staff name their role by it, so that a system role keeps its name. */
  name: text(),
  description: text().nullable(),
  /** One of the four that every firm starts with. */
  isSystem: boolean(),
  /** Module, action, scope. */
  permissions: mapOf(mapOf(roleGrantScopeSchema)),
});
export type Role = Read<typeof roleSchema>;

const roleFields = { name: text({ min: 1, max: 100 }), description: text({ max: 500 }).optional() };
/** All that the role grants: an update replaces them. */
const grants = listOf(roleGrantSchema, { max: 2000 });

export const createRoleInputSchema = object({ ...roleFields, grants });
export const updateRoleInputSchema = object({
  ...editable(roleFields),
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
