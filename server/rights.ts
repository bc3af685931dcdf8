import { type GrantableModule, type PermissionAction, WILDCARD } from "@/contract/choices/permissions";
import type { RoleGrantScope } from "@/contract/choices/roles";
import type { Staff } from "./records";
import type { Records } from "./store";

export type Right = `${GrantableModule | "home" | "reimbursement"}:${PermissionAction}`;

/** What a member may do, and with whose records. */
export type Rights = ReadonlyMap<string, RoleGrantScope>;

/** Whoever was invited accepts by signing in. All others are deactivated or have left. */
export const maySignIn = ({ status }: Staff): boolean => status === "active" || status === "invited";

/** The owner of a firm may do everything, also what no role names. */
const EVERYTHING = "*:*";

/** A member's rights: those of the role, then what was granted or taken from this member alone. */
export function rightsOf(firm: Records, { id, roleId, isOwner }: Staff): Rights {
  if (isOwner) return new Map([[EVERYTHING, "all"]]);
  const rights = new Map<string, RoleGrantScope>();
  for (const { module, action, scope } of firm.get("roles", roleId)?.grants ?? []) {
    rights.set(`${module}:${action}`, scope);
  }
  for (const { module, action, effect, scope } of firm.list("permissionOverrides", { userId: id })) {
    if (effect === "grant") rights.set(`${module}:${action}`, scope);
    else rights.delete(`${module}:${action}`);
  }
  // No role can grant these, yet everybody has a home page and may claim expenses.
  rights.set("home:view", "all");
  rights.set("reimbursement:create", "own");
  const approves = rights.get("attendanceLeave:approve");
  if (approves) rights.set("reimbursement:approve", approves);
  return rights;
}

export const scopeOf = (rights: Rights, right: Right): RoleGrantScope | undefined =>
  rights.get(EVERYTHING) ?? rights.get(right);

/** The rights as the page reads them. */
export const permissionsOf = (rights: Rights): string[] =>
  rights.has(EVERYTHING) ? [WILDCARD] : [...rights].map(([right, scope]) => `${right}:${scope}`);

/** The members whose records a scope covers: everybody's, the user's own, or also those of who reports to the user. */
export function staffWithin(
  firm: Records,
  scope: RoleGrantScope,
  userId: string,
): "all" | ReadonlySet<string> {
  if (scope === "all") return "all";
  const reached = new Set([userId]);
  if (scope === "own") return reached;
  const staff = firm.list("staff");
  // A set grows while it is walked, so that this reaches those who report through others.
  for (const leader of reached) {
    for (const { id, employee } of staff) if (employee?.reportingTo === leader) reached.add(id);
  }
  return reached;
}
