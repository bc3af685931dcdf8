import { randomUUID } from "node:crypto";
import type { MemberRequest } from "@server/door/answers";
import { isTaken } from "@server/door/identities";
import {
  checkRightsChange,
  grantedTo,
  leaveToOthers,
  maySignIn,
  needSettingsManager,
  scopeOf,
  staffWithin,
} from "@server/door/rights";
import type { Firm, WholeFirm } from "@server/store/firm";
import { normalEmail } from "@server/store/identifiers";
import { Refusal, refuseField } from "@server/store/refusal";
import type { People } from "@server/store/sight";
import type { EmployeeRecord, RoleRecord, Staff } from "@server/store/tables/team";
import type { ParsedInput } from "@/contract/registry";
import type { EmployeeProfile } from "@/contract/team";

const CODE = "EMP-";
const NO_RECORD: EmployeeRecord = {
  employeeCode: null,
  designation: null,
  department: null,
  reportingTo: null,
  shift: null,
  joiningDate: null,
  profile: {},
};

/** A member among those whom the caller's right covers. */
export function needMember(firm: Firm, among: People, id: string): Staff {
  const member = firm.need("staff", id);
  if (among === "all" || among.has(member.id)) return member;
  throw new Refusal("not_found", "This person isn't among those who report to you.");
}

/** Refuses whoever has left for what he didn't have `before`. */
export function needHere(firm: Firm, id: string | null | undefined, before?: string | null): void {
  if (!id || id === before) return;
  const member = firm.need("staff", id);
  if (maySignIn(member)) return;
  throw new Refusal("validation_failed", `${member.displayName} has left the firm. Choose somebody else.`);
}

/**
 * Staff by name, with those who were deleted since: what they did stays in the firm's figures. These count as
 * deactivated.
 */
export function staffEver(firm: Firm, among: People): Staff[] {
  const staff = firm.list("staff", among === "all" ? {} : { id: among });
  if (among !== "all") return staff;
  const here = new Set(staff.map(({ id }) => id));
  const gone = [...firm.names("staff").keys()]
    .filter((id) => !here.has(id))
    .flatMap((id) => firm.recall("staff", id) ?? [])
    .map((member) => ({ ...member, status: "suspended" as const }));
  if (gone.length === 0) return staff;
  return [...staff, ...gone].sort((one, other) => one.displayName.localeCompare(other.displayName));
}

/**
 * A member whom the caller may change. The answer shows his whole record with what he earns, so whoever doesn't see it
 * doesn't change it either.
 */
export function needEditable({ firm, caller, rights, within }: MemberRequest, id: string): Staff {
  needMember(firm, staffWithin(firm, scopeOf(rights, "team:view") ?? "own", caller.id), id);
  return needMember(firm, within(), id);
}

/** The codes after the highest so far. One that a deleted member had may still stand on paper, and isn't given again. */
export function* employeeCodes(firm: Firm): Generator<string, never> {
  const given = [...firm.details("staff", "employee").values()].map(({ employee }) => employee?.employeeCode);
  let last = Math.max(0, ...given.map((code) => Number(code?.slice(CODE.length)) || 0));
  while (true) {
    last += 1;
    yield CODE + String(last).padStart(3, "0");
  }
}

/** Somebody new, who can sign in at once. */
export function addStaff(
  request: MemberRequest,
  { email, displayName, mobile, role, profile, ...employment }: ParsedInput<"team.addStaff">,
  codes: Iterator<string, never>,
): Staff {
  const { firm, caller, clock } = request;
  const among = request.within();
  // Whoever adds to his own team alone would never see anybody else.
  const leaderId = employment.reportingTo ?? (among === "all" ? undefined : caller.id);
  const reportingTo = leaderId && needLeader(firm, needMember(firm, among, leaderId)).id;
  const member: Staff = {
    id: randomUUID(),
    firmId: firm.id,
    email: freeAddress(request, email),
    mobile: mobile || null,
    displayName: nameFrom(displayName),
    roleId: needRole(firm, role).id,
    isOwner: false,
    status: "active",
    createdAt: clock.now(),
    employee: withChanges(NO_RECORD, { ...employment, reportingTo }, profile),
  };
  aboutField("role", () =>
    checkRightsChange(request, { staff: [member], before: new Map(), after: grantedTo(firm, member) }),
  );
  const employee = { ...member.employee!, employeeCode: codes.next().value };
  return firm.add("staff", { ...member, employee });
}

/** Refuses to let somebody in again whose address or number is another's by now. */
export function needOwnAddresses(request: MemberRequest, { email, mobile, displayName }: Staff): void {
  if (isTaken(request, email)) {
    const message = `Somebody else signs in with ${email} by now. Add ${displayName} anew, with another address.`;
    throw new Refusal("conflict", message);
  }
  if (mobile && isTaken(request, mobile)) {
    const message = `Somebody else signs in with ${mobile} by now. Change the mobile number of ${displayName} first.`;
    throw new Refusal("conflict", message);
  }
}

/** Changes what is named. Null empties a field. */
export function changeStaff(
  request: MemberRequest,
  { id, displayName, mobile, role, profile, ...employment }: ParsedInput<"team.update">,
): Staff {
  const { firm, caller } = request;
  return firm.together(() => {
    const member = needEditable(request, id);
    const before = member.employee ?? { ...NO_RECORD, employeeCode: employeeCodes(firm).next().value };
    const employee = withChanges(before, employment, profile);
    const terms = termsOf(employee);
    for (const [field, value] of Object.entries(termsOf(before))) {
      if (value === terms[field]) continue;
      aboutField(field, () => leaveToOthers(caller, id, "changes his own pay, designation or dates"));
    }
    if (employee.reportingTo !== before.reportingTo) checkNewLeader(request, member, employee.reportingTo);
    const changed: Staff = {
      ...member,
      employee,
      displayName: displayName === undefined ? member.displayName : nameFrom(displayName),
      mobile: mobile === undefined ? member.mobile : mobile || null,
      roleId: role === undefined ? member.roleId : needRole(firm, role).id,
    };
    if (changed.roleId === member.roleId) return firm.edit("staff", member.id, changed);

    if (member.isOwner) throw ownerKeepsRights(member);
    const rights = { before: grantedTo(firm, member), after: grantedTo(firm, changed) };
    aboutField("role", () => checkRightsChange(request, { staff: [member, changed], ...rights }));
    const summary = `gave ${changed.displayName} the role ${role}`;
    const stored = firm.edit("staff", member.id, changed, { happened: "roleChanged", summary });
    needSettingsManager(firm);
    return stored;
  });
}

/** What the firm has agreed with a member. */
function termsOf({ designation, joiningDate, profile }: EmployeeRecord): Record<string, unknown> {
  const { monthlySalary, costPerHour, billingRatePerHour, confirmationDate, resignationDate } = profile;
  const pay = { monthlySalary, costPerHour, billingRatePerHour };
  return { ...pay, designation, joiningDate, confirmationDate, resignationDate };
}

export const ownerKeepsRights = ({ displayName }: Staff) =>
  new Refusal(
    "conflict",
    `${displayName} owns the firm's account and may do everything. That can't be changed.`,
  );

/** Brings the user to the field for which a check refuses. */
function aboutField(field: string, check: () => void): void {
  try {
    check();
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    throw new Refusal(error.code, error.message, { fieldErrors: { [field]: [error.message] } });
  }
}

/** A new member's address: nobody else's here, and nobody's who signs in with it elsewhere. */
function freeAddress(request: MemberRequest, email: string): string {
  const { firm } = request;
  const address = normalEmail(email);
  if (firm.whole.find("staff", { email: address })) {
    refuseField("email", `Somebody in your team already signs in with ${address}.`);
  }
  if (isTaken(request, address))
    refuseField("email", `${address} is registered with another firm. Use a different address.`);
  return address;
}

function nameFrom(typed: string): string {
  return typed.trim() || refuseField("displayName", "Enter a name.");
}

function needRole({ whole }: Firm, name: string): RoleRecord {
  const role = whole.list("roles").find((other) => other.name === name);
  return role ?? refuseField("role", `Your firm has no role "${name}".`);
}

/** Somebody whom others can report to. */
function needLeader(firm: Firm, leader: Staff): Staff {
  aboutField("reportingTo", () => needHere(firm, leader.id));
  if (leader.employee) return leader;
  const { displayName } = leader;
  refuseField("reportingTo", `${displayName} has no employee record yet. Fill in that profile first.`);
}

/** Whether somebody reports to another, directly or through others. */
function reportsTo(firm: WholeFirm, id: string, leaderId: string): boolean {
  const above = firm.get("staff", id)?.employee?.reportingTo;
  return above ? above === leaderId || reportsTo(firm, above, leaderId) : false;
}

function checkNewLeader(
  { firm, caller, rights }: MemberRequest,
  member: Staff,
  leaderId: string | null,
): void {
  if (!leaderId) return;
  const { id, displayName } = needLeader(firm, firm.need("staff", leaderId));
  if (id === member.id) refuseField("reportingTo", "Nobody reports to himself.");
  if (reportsTo(firm.whole, id, member.id)) {
    refuseField("reportingTo", `${displayName} reports to ${member.displayName} already.`);
  }
  const isInTeam = (of: string) => of === caller.id || reportsTo(firm.whole, of, caller.id);
  if ([...rights.values()].includes("team") && isInTeam(id) && !isInTeam(member.id)) {
    throw new Refusal(
      "forbidden",
      `You would see what ${member.displayName} works on. Ask a colleague to make this change.`,
    );
  }
}

/** What is empty is gone. An address is replaced as a whole. */
function withChanges(
  { profile, ...before }: EmployeeRecord,
  employment: Partial<Omit<EmployeeRecord, "profile" | "employeeCode">>,
  changes: EmployeeProfile = {},
): EmployeeRecord {
  const named = Object.entries(employment).filter(([, value]) => value !== undefined);
  return {
    ...before,
    ...Object.fromEntries(named.map(([name, value]) => [name, value || null])),
    profile: filled({ ...profile, ...changes }),
  };
}

function filled<T extends object>(fields: T): T {
  const held = Object.entries(fields)
    .map(([name, value]) => [name, value && typeof value === "object" ? filled(value) : value])
    .filter(([, value]) => value !== null && value !== undefined && value !== "");
  return Object.fromEntries(
    held.filter(([, value]) => typeof value !== "object" || Object.keys(value).length > 0),
  );
}
