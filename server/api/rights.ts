import type { Firm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import { getSetting } from "@server/store/settings";
import type { StaffMember } from "@server/store/tables/team";
import {
  grantableModules,
  MODULES,
  type PermissionAction,
  permissionActions,
  type Right,
  TOGGLEABLE_MODULES,
  WILDCARD,
} from "@/contract/constants/permissions";
import { type RoleGrantScope, roleGrantScopes } from "@/contract/constants/roles";
import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import type { RoleGrant } from "@/contract/roles";
import type { StaffRequest } from "./defineHandlers";
import { ADMIN_ROLE } from "./systemRoles";

/** The scopes of a staff member's rights, by right, such as "team" for "clients:view". */
export type Rights = ReadonlyMap<string, RoleGrantScope>;

/**
 * Invited members accept the invitation by signing in. Members with any other status are deactivated or have left the
 * firm.
 */
export const canSignIn = ({ status }: StaffMember): boolean => status === "active" || status === "invited";

/** Only the owner of a firm has this. It includes rights that no role can grant. */
const ALL_RIGHTS = "*:*";

/** Returns a function that checks whether a staff member is the firm's owner or has the role "Admin". */
export function createAdminCheck(firm: Firm): (member: StaffMember) => boolean {
  const role = firm.unrestricted.find("roles", { name: ADMIN_ROLE });
  return ({ isOwner, roleId }) => isOwner || roleId === role?.id;
}

/** The rights that a role grants, changed by the overrides for a single staff member. */
export function applyOverrides(
  roleGrants: readonly RoleGrant[],
  overrides: readonly PermissionOverrideEntry[] = [],
): Map<string, RoleGrantScope> {
  const rights = new Map<string, RoleGrantScope>();
  for (const { module, action, scope } of roleGrants) rights.set(`${module}:${action}`, scope);
  for (const { module, action, effect, scope } of overrides) {
    if (effect === "grant" && scope) rights.set(`${module}:${action}`, scope);
    else rights.delete(`${module}:${action}`);
  }
  return rights;
}

/** The rights from a member's role and overrides. `getStaffRights` adds those that all members have. */
export const getRoleAndOverrideRights = (
  firm: Firm,
  { id, roleId }: StaffMember,
): Map<string, RoleGrantScope> =>
  applyOverrides(
    firm.unrestricted.get("roles", roleId)?.grants ?? [],
    firm.unrestricted.list("permissionOverrides", { userId: id }),
  );

export function getStaffRights(firm: Firm, member: StaffMember): Rights {
  if (member.isOwner) return new Map([[ALL_RIGHTS, "all"]]);
  const rights = getRoleAndOverrideRights(firm, member);
  // All staff members have these two rights, which no role can grant.
  rights.set("home:view", "all");
  rights.set("reimbursement:create", "own");
  const approveScope = rights.get("attendanceLeave:approve");
  if (approveScope) rights.set("reimbursement:approve", approveScope);
  return rights;
}

export const getGrantedScope = (rights: Rights, right: Right): RoleGrantScope | undefined =>
  rights.get(ALL_RIGHTS) ?? rights.get(right);

/** The right with the widest scope. */
export const findWidestRight = (rights: Rights, ...candidates: Right[]): Right =>
  candidates.toSorted((one, other) => scopeRank(rights, one) - scopeRank(rights, other))[0];
const scopeRank = (rights: Rights, right: Right): number =>
  [...roleGrantScopes, undefined].indexOf(getGrantedScope(rights, right));

const splitRight = (right: Right) => right.split(":") as [keyof typeof MODULES, PermissionAction];

const ACTION_TEXT: Record<PermissionAction, string> = {
  view: "seeing",
  create: "adding",
  edit: "changing",
  delete: "deleting",
  approve: "approving",
  export: "exporting",
  reveal: "revealing",
  manage: "managing",
};

/** Example: "Your role doesn't include revealing passwords. Ask an admin if you need it." */
export function createMissingRightRefusal(...missingRights: Right[]): Refusal {
  const missingActions = missingRights.map((right) => {
    const [module, action] = splitRight(right);
    return `${ACTION_TEXT[action]} ${MODULES[module].called}`;
  });
  return new Refusal(
    "forbidden",
    `Your role doesn't include ${missingActions.join(" or ")}. Ask an admin if you need it.`,
  );
}

/**
 * For operations that need only one of several rights. If the right must cover a certain record, use
 * `getWithRightOrThrow`.
 */
export function checkAnyRight({ rights }: StaffRequest, ...acceptedRights: [Right, Right, ...Right[]]): void {
  if (!acceptedRights.some((right) => getGrantedScope(rights, right)))
    throw createMissingRightRefusal(...acceptedRights);
}

/**
 * Ignores stored values for modules that can't be disabled: without the settings, a firm couldn't enable anything
 * again.
 */
export function listDisabledModules(firm: Firm): ReadonlySet<string> {
  const switches = getSetting(firm, "modules.enabled");
  return new Set(TOGGLEABLE_MODULES.filter((module) => switches[module] === false));
}

const READ_ACTIONS: ReadonlySet<string> = new Set<PermissionAction>(["view", "export", "reveal"]);

/** Refuses changes in a disabled module. Its records can still be read, because other screens show them. */
export function checkModuleEnabled(firm: Firm, right: Right): void {
  const [module, action] = splitRight(right);
  if (READ_ACTIONS.has(action) || !listDisabledModules(firm).has(module)) return;
  throw new Refusal(
    "forbidden",
    `Your firm has switched off ${MODULES[module].called}. You can see the existing records, but not change them.`,
  );
}

/** In the format that the renderer uses, such as "clients:view:team". */
export const formatPermissions = (rights: Rights): string[] =>
  rights.has(ALL_RIGHTS) ? [WILDCARD] : [...rights].map(([right, scope]) => `${right}:${scope}`);

/**
 * The staff members whose records a scope covers. The scope "team" includes everyone who reports to the user, also
 * indirectly.
 */
export function resolveScope(firm: Firm, scope: RoleGrantScope, userId: string): "all" | ReadonlySet<string> {
  if (scope === "all") return "all";
  const coveredIds = new Set([userId]);
  if (scope === "own") return coveredIds;
  const staff = firm.list("staff");
  // The loop also visits ids that are added while it runs, so it finds those who report indirectly.
  for (const managerId of coveredIds) {
    for (const { id, employee } of staff) if (employee?.reportingTo === managerId) coveredIds.add(id);
  }
  return coveredIds;
}

/**
 * Refuses decisions of staff members about themselves. Only the firm's owner may make them, because no other member
 * ranks higher. `action` completes the sentence "You can't …".
 */
export function checkNotDecidingForSelf(
  caller: StaffMember,
  memberId: string | undefined,
  action: string,
): void {
  if (caller.isOwner || caller.id !== memberId) return;
  throw new Refusal("forbidden", `You can't ${action}. Ask a colleague who can do this.`);
}

interface RightsChange {
  /**
   * The members whose rights change. A member who gets another role is listed twice, with the old role and with the new
   * one, because each of them may be the role "Admin".
   */
  staff: readonly StaffMember[];
  before: Rights;
  after: Rights;
}

/**
 * Refuses to grant rights that the caller doesn't have, to change the caller's own rights, and to appoint or remove an
 * Admin without being one. Only added or wider rights are checked, because forms also send the unchanged ones.
 */
export function checkRightsChange(
  { firm, caller, rights }: StaffRequest,
  { staff, before, after }: RightsChange,
): void {
  for (const { id } of staff) checkNotDecidingForSelf(caller, id, "change your own rights");
  const isAdmin = createAdminCheck(firm);
  if (!isAdmin(caller) && staff.some(isAdmin)) {
    throw new Refusal(
      "forbidden",
      "Only an Admin can appoint or deactivate an Admin, or change an Admin's rights.",
    );
  }
  for (const [right, scope] of after) {
    if (coversScope(before.get(right), scope)) continue;
    if (!isGrantable(right)) throw new Refusal("validation_failed", `The right "${right}" can't be granted.`);
    if (!coversScope(getGrantedScope(rights, right), scope)) {
      throw new Refusal(
        "forbidden",
        `You don't have ${describeRight(right, scope)} yourself, so you can't grant it.`,
      );
    }
  }
}

/**
 * Refuses a change after which no staff member could manage the firm's settings, because then nobody could grant that
 * right again.
 */
export function checkHasSettingsManager(firm: Firm): void {
  const activeStaff = firm.unrestricted.list("staff").filter(canSignIn);
  if (activeStaff.some((member) => getGrantedScope(getStaffRights(firm, member), "settings:manage"))) return;
  throw new Refusal(
    "conflict",
    "At least one active user must be able to manage the firm's settings. Give this right to another user first.",
  );
}

const coversScope = (grantedScope: RoleGrantScope | undefined, scope: RoleGrantScope): boolean =>
  grantedScope !== undefined && roleGrantScopes.indexOf(grantedScope) <= roleGrantScopes.indexOf(scope);

const GRANTABLE_RIGHTS = new Set<string>(
  grantableModules.flatMap((module) => permissionActions.map((action) => `${module}:${action}`)),
);
const isGrantable = (right: string): right is Right => GRANTABLE_RIGHTS.has(right);

const SCOPE_TEXT: Record<RoleGrantScope, string> = {
  all: "all records",
  team: "the team's records",
  own: "own records",
};
/** "clientGroups:edit" becomes '"Edit" on client groups for all records'. */
function describeRight(right: Right, scope: RoleGrantScope): string {
  const [module, action] = splitRight(right);
  return `"${action[0].toUpperCase()}${action.slice(1)}" on ${MODULES[module].called} for ${SCOPE_TEXT[scope]}`;
}
