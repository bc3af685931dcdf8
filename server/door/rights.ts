import type { Firm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import { settingOf } from "@server/store/settings";
import type { Staff } from "@server/store/tables/team";
import {
  grantableModules,
  MODULES,
  type PermissionAction,
  permissionActions,
  type Right,
  TOGGLEABLE_MODULES,
  WILDCARD,
} from "@/contract/choices/permissions";
import { type RoleGrantScope, roleGrantScopes } from "@/contract/choices/roles";
import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import type { RoleGrant } from "@/contract/roles";
import type { MemberRequest } from "./answers";
import { OWNER_ROLE } from "./systemRoles";

/** What a member may do, and with whose records. */
export type Rights = ReadonlyMap<string, RoleGrantScope>;

/** Whoever was invited accepts by signing in. All others are deactivated or have left. */
export const maySignIn = ({ status }: Staff): boolean => status === "active" || status === "invited";

/** The owner of a firm may do everything, also what no role names. */
const EVERYTHING = "*:*";

/** Tells a firm's Admins from the others. */
export function isAdminIn(firm: Firm): (member: Staff) => boolean {
  const role = firm.whole.find("roles", { name: OWNER_ROLE });
  return ({ isOwner, roleId }) => isOwner || roleId === role?.id;
}

/** What a role grants, then what was granted to one member, or taken from him, alone. */
export function grantedBy(
  role: readonly RoleGrant[],
  overrides: readonly PermissionOverrideEntry[] = [],
): Map<string, RoleGrantScope> {
  const rights = new Map<string, RoleGrantScope>();
  for (const { module, action, scope } of role) rights.set(`${module}:${action}`, scope);
  for (const { module, action, effect, scope } of overrides) {
    if (effect === "grant" && scope) rights.set(`${module}:${action}`, scope);
    else rights.delete(`${module}:${action}`);
  }
  return rights;
}

/** What a member's role grants, then what was granted to him, or taken from him, alone. */
export const grantedTo = (firm: Firm, { id, roleId }: Staff): Map<string, RoleGrantScope> =>
  grantedBy(
    firm.whole.get("roles", roleId)?.grants ?? [],
    firm.whole.list("permissionOverrides", { userId: id }),
  );

export function rightsOf(firm: Firm, member: Staff): Rights {
  if (member.isOwner) return new Map([[EVERYTHING, "all"]]);
  const rights = grantedTo(firm, member);
  // No role can grant these, yet everybody has a home page and may claim expenses.
  rights.set("home:view", "all");
  rights.set("reimbursement:create", "own");
  const approves = rights.get("attendanceLeave:approve");
  if (approves) rights.set("reimbursement:approve", approves);
  return rights;
}

export const scopeOf = (rights: Rights, right: Right): RoleGrantScope | undefined =>
  rights.get(EVERYTHING) ?? rights.get(right);

/** Of some rights, the one that reaches furthest. */
export const widest = (rights: Rights, ...some: Right[]): Right =>
  some.toSorted((one, other) => placeOf(rights, one) - placeOf(rights, other))[0];
const placeOf = (rights: Rights, right: Right): number =>
  [...roleGrantScopes, undefined].indexOf(scopeOf(rights, right));

const partsOf = (right: Right) => right.split(":") as [keyof typeof MODULES, PermissionAction];

const DOING: Record<PermissionAction, string> = {
  view: "seeing",
  create: "adding",
  edit: "changing",
  delete: "deleting",
  approve: "approving",
  export: "exporting",
  reveal: "revealing",
  manage: "managing",
};

/** "Your role doesn't include revealing passwords. Ask an admin if you need it." */
export function notPermitted(...oneOf: Right[]): Refusal {
  const missing = oneOf.map((right) => {
    const [area, action] = partsOf(right);
    return `${DOING[action]} ${MODULES[area].called}`;
  });
  return new Refusal(
    "forbidden",
    `Your role doesn't include ${missing.join(" or ")}. Ask an admin if you need it.`,
  );
}

/** For what any of several rights opens. One that speaks of a record is asked for with that, by `needRight`. */
export function needOneOf({ rights }: MemberRequest, ...oneOf: [Right, Right, ...Right[]]): void {
  if (!oneOf.some((right) => scopeOf(rights, right))) throw notPermitted(...oneOf);
}

/** What the firm does without. Only these can be switched off, whatever is stored: without its settings it were locked out. */
export function modulesOff(firm: Firm): ReadonlySet<string> {
  const switches = settingOf(firm, "modules.enabled");
  return new Set(TOGGLEABLE_MODULES.filter((module) => switches[module] === false));
}

const READING: ReadonlySet<string> = new Set<PermissionAction>(["view", "export", "reveal"]);

/** Other screens go on showing the records of a module that is switched off, but nobody changes them. */
export function needSwitchedOn(firm: Firm, right: Right): void {
  const [area, action] = partsOf(right);
  if (READING.has(action) || !modulesOff(firm).has(area)) return;
  throw new Refusal(
    "forbidden",
    `Your firm has switched off ${MODULES[area].called}: what is there can be read, but not changed.`,
  );
}

/** The rights as the page reads them. */
export const permissionsOf = (rights: Rights): string[] =>
  rights.has(EVERYTHING) ? [WILDCARD] : [...rights].map(([right, scope]) => `${right}:${scope}`);

/** The members whose records a scope covers: everybody's, the user's own, or also those of who reports to the user. */
export function staffWithin(firm: Firm, scope: RoleGrantScope, userId: string): "all" | ReadonlySet<string> {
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

/** Refuses what somebody would decide about himself. Only the firm's owner may, since nobody stands above him. */
export function leaveToOthers(caller: Staff, memberId: string | undefined, what: string): void {
  if (caller.isOwner || caller.id !== memberId) return;
  throw new Refusal("forbidden", `Nobody ${what}. Ask a colleague who may.`);
}

interface RightsChange {
  /** Whose rights change. Who gets another role is named twice: as he was, and as he will be. */
  staff: readonly Staff[];
  before: Rights;
  after: Rights;
}

/**
 * Refuses to hand out more than the caller holds, to change his own rights, and to make or unmake an Admin without
 * being one. Forms send all that somebody may do, so only what grows is judged.
 */
export function checkRightsChange(
  { firm, caller, rights }: MemberRequest,
  { staff, before, after }: RightsChange,
): void {
  for (const { id } of staff) leaveToOthers(caller, id, "changes his own rights");
  const isAdmin = isAdminIn(firm);
  if (!isAdmin(caller) && staff.some(isAdmin)) {
    throw new Refusal("forbidden", "Only an Admin may decide who is one, and what Admins may do.");
  }
  for (const [right, scope] of after) {
    if (reaches(before.get(right), scope)) continue;
    if (!isGrantable(right)) throw new Refusal("validation_failed", `Nobody can be granted "${right}".`);
    if (!reaches(scopeOf(rights, right), scope)) {
      throw new Refusal(
        "forbidden",
        `You don't have ${inWords(right, scope)} yourself, so you can't grant it.`,
      );
    }
  }
}

/** Somebody must be left who can change the firm's settings and roles: nobody else could ever let another do it. */
export function needSettingsManager(firm: Firm): void {
  const working = firm.whole.list("staff").filter(maySignIn);
  if (working.some((member) => scopeOf(rightsOf(firm, member), "settings:manage"))) return;
  throw new Refusal("conflict", "Nobody would be left who can manage the firm's settings.");
}

const reaches = (held: RoleGrantScope | undefined, scope: RoleGrantScope): boolean =>
  held !== undefined && roleGrantScopes.indexOf(held) <= roleGrantScopes.indexOf(scope);

const grantable = new Set<string>(
  grantableModules.flatMap((module) => permissionActions.map((action) => `${module}:${action}`)),
);
const isGrantable = (right: string): right is Right => grantable.has(right);

const REACH: Record<RoleGrantScope, string> = {
  all: "all records",
  team: "the team's records",
  own: "own records",
};
/** "clientGroups:edit" becomes '"Edit" on client groups for all records'. */
function inWords(right: Right, scope: RoleGrantScope): string {
  const [area, action] = partsOf(right);
  return `"${action[0].toUpperCase()}${action.slice(1)}" on ${MODULES[area].called} for ${REACH[scope]}`;
}
