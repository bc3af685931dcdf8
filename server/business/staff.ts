import { randomUUID } from "node:crypto";
import { isIdentifierTaken } from "@server/api/accountLookup";
import type { StaffRequest } from "@server/api/defineHandlers";
import {
  canSignIn,
  checkHasSettingsManager,
  checkNotDecidingForSelf,
  checkRightsChange,
  getGrantedScope,
  getRoleAndOverrideRights,
  resolveScope,
} from "@server/api/rights";
import type { Firm, UnrestrictedFirm } from "@server/store/firm";
import { normalizeEmail } from "@server/store/identifiers";
import { Refusal, refuseField } from "@server/store/refusal";
import type { EmployeeRecord, RoleRecord, StaffMember } from "@server/store/tables/team";
import type { StaffFilter } from "@server/store/visibility";
import type { ParsedInput } from "@/contract/registry";
import type { EmployeeProfile } from "@/contract/team";

const EMPLOYEE_CODE_PREFIX = "EMP-";
const EMPTY_EMPLOYEE_RECORD: EmployeeRecord = {
  employeeCode: null,
  designation: null,
  department: null,
  reportingTo: null,
  shift: null,
  joiningDate: null,
  profile: {},
};

/** `staffInScope` are the members whom the caller's right covers. */
export function getMemberInScopeOrThrow(firm: Firm, staffInScope: StaffFilter, id: string): StaffMember {
  const member = firm.getOrThrow("staff", id);
  if (staffInScope === "all" || staffInScope.has(member.id)) return member;
  throw new Refusal("not_found", "This person isn't among those who report to you.");
}

/** Refuses a member who has left the firm, unless `before` is that same member. */
export function checkStillInFirm(firm: Firm, id: string | null | undefined, before?: string | null): void {
  if (!id || id === before) return;
  const member = firm.getOrThrow("staff", id);
  if (canSignIn(member)) return;
  throw new Refusal("validation_failed", `${member.displayName} has left the firm. Choose another person.`);
}

/**
 * Staff sorted by name. If `staffFilter` is "all", deleted members are included as "suspended", because their work
 * still counts in reports.
 */
export function listStaffWithDeleted(firm: Firm, staffFilter: StaffFilter): StaffMember[] {
  const staff = firm.list("staff", staffFilter === "all" ? {} : { id: staffFilter });
  if (staffFilter !== "all") return staff;
  const currentIds = new Set(staff.map(({ id }) => id));
  const deletedMembers = [...firm.namesById("staff").keys()]
    .filter((id) => !currentIds.has(id))
    .flatMap((id) => firm.getIncludingDeleted("staff", id) ?? [])
    .map((member) => ({ ...member, status: "suspended" as const }));
  if (deletedMembers.length === 0) return staff;
  return [...staff, ...deletedMembers].sort((one, other) => one.displayName.localeCompare(other.displayName));
}

/** A member whom the caller may both change and see in full, because the response includes the salary. */
export function getEditableMemberOrThrow(
  { firm, caller, rights, staffInScope }: StaffRequest,
  id: string,
): StaffMember {
  getMemberInScopeOrThrow(
    firm,
    resolveScope(firm, getGrantedScope(rights, "team:view") ?? "own", caller.id),
    id,
  );
  return getMemberInScopeOrThrow(firm, staffInScope(), id);
}

/**
 * Generates the codes after the highest one. Codes of deleted members aren't used again, because printed documents may
 * show them.
 */
export function* generateEmployeeCodes(firm: Firm): Generator<string, never> {
  const existingCodes = [...firm.detailsById("staff", "employee").values()].map(
    ({ employee }) => employee?.employeeCode,
  );
  let last = Math.max(
    0,
    ...existingCodes.map((code) => Number(code?.slice(EMPLOYEE_CODE_PREFIX.length)) || 0),
  );
  while (true) {
    last += 1;
    yield EMPLOYEE_CODE_PREFIX + String(last).padStart(3, "0");
  }
}

/** Adds a member, who can sign in at once. `codes` comes from `generateEmployeeCodes`. */
export function addStaff(
  request: StaffRequest,
  { email, displayName, mobile, role, profile, ...employment }: ParsedInput<"team.addStaff">,
  codes: Iterator<string, never>,
): StaffMember {
  const { firm, caller, clock } = request;
  const staffInScope = request.staffInScope();
  // A caller who sees only their own team wouldn't see a member who reports to nobody.
  const managerId = employment.reportingTo ?? (staffInScope === "all" ? undefined : caller.id);
  const reportingTo =
    managerId && checkManagerIsEmployee(firm, getMemberInScopeOrThrow(firm, staffInScope, managerId)).id;
  const member: StaffMember = {
    id: randomUUID(),
    firmId: firm.id,
    email: checkEmailAddress(request, email),
    mobile: mobile || null,
    displayName: checkDisplayName(displayName),
    roleId: getRoleOrThrow(firm, role).id,
    isOwner: false,
    status: "active",
    createdAt: clock.now(),
    employee: changeEmployeeRecord(EMPTY_EMPLOYEE_RECORD, { ...employment, reportingTo }, profile),
  };
  showRefusalAtField("role", () =>
    checkRightsChange(request, {
      staff: [member],
      before: new Map(),
      after: getRoleAndOverrideRights(firm, member),
    }),
  );
  const employee = { ...member.employee!, employeeCode: codes.next().value };
  return firm.add("staff", { ...member, employee });
}

/** Refuses to reactivate a member whose e-mail address or mobile number now belongs to another user. */
export function checkEmailAndMobileFree(
  request: StaffRequest,
  { email, mobile, displayName }: StaffMember,
): void {
  if (isIdentifierTaken(request, email)) {
    const message = `Another user now signs in with ${email}. Add ${displayName} again with a different e-mail address.`;
    throw new Refusal("conflict", message);
  }
  if (mobile && isIdentifierTaken(request, mobile)) {
    const message = `Another user now signs in with ${mobile}. Change the mobile number of ${displayName} first.`;
    throw new Refusal("conflict", message);
  }
}

/** Undefined fields stay unchanged, null empties a field. */
export function updateStaff(
  request: StaffRequest,
  { id, displayName, mobile, role, profile, ...employment }: ParsedInput<"team.update">,
): StaffMember {
  const { firm, caller } = request;
  return firm.runInTransaction(() => {
    const member = getEditableMemberOrThrow(request, id);
    const before = member.employee ?? {
      ...EMPTY_EMPLOYEE_RECORD,
      employeeCode: generateEmployeeCodes(firm).next().value,
    };
    const employee = changeEmployeeRecord(before, employment, profile);
    const terms = employmentTerms(employee);
    for (const [field, value] of Object.entries(employmentTerms(before))) {
      if (value === terms[field]) continue;
      showRefusalAtField(field, () =>
        checkNotDecidingForSelf(caller, id, "change your own pay, designation or dates"),
      );
    }
    if (employee.reportingTo !== before.reportingTo)
      checkReportingManager(request, member, employee.reportingTo);
    const changed: StaffMember = {
      ...member,
      employee,
      displayName: displayName === undefined ? member.displayName : checkDisplayName(displayName),
      mobile: mobile === undefined ? member.mobile : mobile || null,
      roleId: role === undefined ? member.roleId : getRoleOrThrow(firm, role).id,
    };
    if (changed.roleId === member.roleId) return firm.edit("staff", member.id, changed);

    if (member.isOwner) throw ownerRightsRefusal(member);
    const rights = {
      before: getRoleAndOverrideRights(firm, member),
      after: getRoleAndOverrideRights(firm, changed),
    };
    showRefusalAtField("role", () => checkRightsChange(request, { staff: [member, changed], ...rights }));
    const summary = `gave ${changed.displayName} the role ${role}`;
    const stored = firm.edit("staff", member.id, changed, { happened: "roleChanged", summary });
    checkHasSettingsManager(firm);
    return stored;
  });
}

/** The terms of employment, which members can't change for themselves. */
function employmentTerms({ designation, joiningDate, profile }: EmployeeRecord): Record<string, unknown> {
  const { monthlySalary, costPerHour, billingRatePerHour, confirmationDate, resignationDate } = profile;
  const pay = { monthlySalary, costPerHour, billingRatePerHour };
  return { ...pay, designation, joiningDate, confirmationDate, resignationDate };
}

export const ownerRightsRefusal = ({ displayName }: StaffMember) =>
  new Refusal(
    "conflict",
    `${displayName} owns the firm's account, so their role and permissions can't be changed.`,
  );

/** Runs `check` and, if it refuses, shows the message at this field of the form. */
function showRefusalAtField(field: string, check: () => void): void {
  try {
    check();
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    throw new Refusal(error.code, error.message, { fieldErrors: { [field]: [error.message] } });
  }
}

/** Refuses an e-mail address with which another user signs in, in this firm or any other. */
function checkEmailAddress(request: StaffRequest, email: string): string {
  const { firm } = request;
  const address = normalizeEmail(email);
  if (firm.unrestricted.find("staff", { email: address })) {
    refuseField("email", `Another user of your firm already signs in with ${address}.`);
  }
  if (isIdentifierTaken(request, address))
    refuseField("email", `${address} is registered with another firm. Use a different address.`);
  return address;
}

function checkDisplayName(typed: string): string {
  return typed.trim() || refuseField("displayName", "Enter a name.");
}

function getRoleOrThrow({ unrestricted }: Firm, name: string): RoleRecord {
  const role = unrestricted.list("roles").find((other) => other.name === name);
  return role ?? refuseField("role", `Your firm has no role "${name}".`);
}

/** Refuses a manager who has left the firm or has no employee record. */
function checkManagerIsEmployee(firm: Firm, manager: StaffMember): StaffMember {
  showRefusalAtField("reportingTo", () => checkStillInFirm(firm, manager.id));
  if (manager.employee) return manager;
  const { displayName } = manager;
  refuseField("reportingTo", `${displayName} has no employee record yet. Fill in their profile first.`);
}

/** Whether a member reports to `managerId`, directly or through others. */
function reportsTo(firm: UnrestrictedFirm, id: string, managerId: string): boolean {
  const directManagerId = firm.get("staff", id)?.employee?.reportingTo;
  return directManagerId
    ? directManagerId === managerId || reportsTo(firm, directManagerId, managerId)
    : false;
}

function checkReportingManager(
  { firm, caller, rights }: StaffRequest,
  member: StaffMember,
  managerId: string | null,
): void {
  if (!managerId) return;
  const { id, displayName } = checkManagerIsEmployee(firm, firm.getOrThrow("staff", managerId));
  if (id === member.id)
    refuseField("reportingTo", "A person can't report to themselves. Choose another person.");
  if (reportsTo(firm.unrestricted, id, member.id)) {
    refuseField(
      "reportingTo",
      `${displayName} already reports to ${member.displayName}. Choose another person.`,
    );
  }
  const isInTeam = (memberId: string) =>
    memberId === caller.id || reportsTo(firm.unrestricted, memberId, caller.id);
  if ([...rights.values()].includes("team") && isInTeam(id) && !isInTeam(member.id)) {
    throw new Refusal(
      "forbidden",
      `You can't make this change, because it would give you access to the work of ${member.displayName}. Ask a colleague who can do this.`,
    );
  }
}

/** Removes empty values. An address is replaced as a whole. */
function changeEmployeeRecord(
  { profile, ...before }: EmployeeRecord,
  employment: Partial<Omit<EmployeeRecord, "profile" | "employeeCode">>,
  changes: EmployeeProfile = {},
): EmployeeRecord {
  const changedFields = Object.entries(employment).filter(([, value]) => value !== undefined);
  return {
    ...before,
    ...Object.fromEntries(changedFields.map(([name, value]) => [name, value || null])),
    profile: removeEmptyFields({ ...profile, ...changes }),
  };
}

function removeEmptyFields<T extends object>(fields: T): T {
  const filledFields = Object.entries(fields)
    .map(([name, value]) => [name, value && typeof value === "object" ? removeEmptyFields(value) : value])
    .filter(([, value]) => value !== null && value !== undefined && value !== "");
  return Object.fromEntries(
    filledFields.filter(([, value]) => typeof value !== "object" || Object.keys(value).length > 0),
  );
}
