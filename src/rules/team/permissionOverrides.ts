import type { PermissionAction } from "@/contract/constants/permissions";
import type { RoleGrantScope } from "@/contract/constants/roles";
import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import type { Role, RoleGrant } from "@/contract/roles";

/** One permission, such as "clients:view". */
export const grantKey = ({ module, action }: { module: string; action: string }): string =>
  `${module}:${action}`;

/** The scopes of a role's permissions, by `grantKey`. */
export type RoleDefaults = Readonly<Record<string, RoleGrantScope>>;

interface Cell {
  module: string;
  action: PermissionAction;
}
export type CellState = { state: "grant"; scope?: RoleGrantScope } | { state: "revoke" } | { state: "blank" };

const matchesCell =
  ({ module, action }: Cell) =>
  (entry: PermissionOverrideEntry) =>
    entry.module === module && entry.action === action;

/**
 * Returns the state of one permission in the grid with a staff member's permissions. An override replaces what the role
 * defines; "blank" is a missing permission.
 */
export function cellState(
  overrides: readonly PermissionOverrideEntry[],
  cell: Cell,
  roleDefaults: RoleDefaults,
): CellState {
  const override = overrides.find(matchesCell(cell));
  if (override)
    return override.effect === "grant" ? { state: "grant", scope: override.scope } : { state: "revoke" };
  const scope = roleDefaults[grantKey(cell)];
  return scope ? { state: "grant", scope } : { state: "blank" };
}

/** Returns the overrides after a click on a permission: granted, then revoked, then as the role defines. */
export function cycleCell(
  overrides: readonly PermissionOverrideEntry[],
  cell: Cell,
  roleDefaults: RoleDefaults,
): PermissionOverrideEntry[] {
  const { module, action } = cell;
  const others = overrides.filter((entry) => !matchesCell(cell)(entry));
  const { state } = cellState(overrides, cell, roleDefaults);
  if (state === "grant") return [...others, { module, action, effect: "revoke" }];
  if (state === "blank") return [...others, { module, action, effect: "grant", scope: "own" }];
  return others;
}

/** Converts a role's permissions to the list that an update contains. */
export const listGrants = ({ permissions }: Pick<Role, "permissions">): RoleGrant[] =>
  Object.entries(permissions).flatMap(([module, actions]) =>
    Object.entries(actions).map(([action, scope]) => ({ module, action, scope })),
  );

export const getRoleDefaults = ({ permissions }: Pick<Role, "permissions">): RoleDefaults =>
  Object.fromEntries(listGrants({ permissions }).map((grant) => [grantKey(grant), grant.scope]));
