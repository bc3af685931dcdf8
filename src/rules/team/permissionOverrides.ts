import type { PermissionAction } from "@/contract/constants/permissions";
import type { RoleGrantScope } from "@/contract/constants/roles";
import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import type { Role, RoleGrant } from "@/contract/roles";

/** One permission, such as "clients:view". */
export const grantKey = ({ module, action }: { module: string; action: string }): string =>
  `${module}:${action}`;

/** How far a role's permissions reach, by their `grantKey`. */
export type RoleDefaults = Readonly<Record<string, RoleGrantScope>>;

interface Cell {
  module: string;
  action: PermissionAction;
}
export type CellState = { state: "grant"; scope?: RoleGrantScope } | { state: "revoke" } | { state: "blank" };

const isOf =
  ({ module, action }: Cell) =>
  (entry: PermissionOverrideEntry) =>
    entry.module === module && entry.action === action;

/** What a member may do there: by an override, or else by his role. */
export function cellState(
  overrides: readonly PermissionOverrideEntry[],
  cell: Cell,
  roleDefaults: RoleDefaults,
): CellState {
  const own = overrides.find(isOf(cell));
  if (own) return own.effect === "grant" ? { state: "grant", scope: own.scope } : { state: "revoke" };
  const scope = roleDefaults[grantKey(cell)];
  return scope ? { state: "grant", scope } : { state: "blank" };
}

/** What a click makes of the overrides: granted, revoked, as the role says. */
export function cycleCell(
  overrides: readonly PermissionOverrideEntry[],
  cell: Cell,
  roleDefaults: RoleDefaults,
): PermissionOverrideEntry[] {
  const { module, action } = cell;
  const others = overrides.filter((entry) => !isOf(cell)(entry));
  const { state } = cellState(overrides, cell, roleDefaults);
  if (state === "grant") return [...others, { module, action, effect: "revoke" }];
  if (state === "blank") return [...others, { module, action, effect: "grant", scope: "own" }];
  return others;
}

/** All that a role grants, as an update sends it. */
export const listGrants = ({ permissions }: Pick<Role, "permissions">): RoleGrant[] =>
  Object.entries(permissions).flatMap(([module, actions]) =>
    Object.entries(actions).map(([action, scope]) => ({ module, action, scope })),
  );

export const getRoleDefaults = ({ permissions }: Pick<Role, "permissions">): RoleDefaults =>
  Object.fromEntries(listGrants({ permissions }).map((grant) => [grantKey(grant), grant.scope]));
