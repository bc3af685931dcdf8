import { defineHandlers } from "@server/api/defineHandlers";
import { canSignIn, checkRightsChange, getRoleAndOverrideRights } from "@server/api/rights";
import { importRows } from "@server/business/importRows";
import { reassignWork, revokeAccess } from "@server/business/offboarding";
import {
  addStaff,
  checkEmailAndMobileFree,
  generateEmployeeCodes,
  getEditableMemberOrThrow,
  getMemberInScopeOrThrow,
  updateStaff,
} from "@server/business/staff";
import { checkEditConflict } from "@server/store/editConflicts";
import type { Firm } from "@server/store/firm";
import { initialsOf } from "@server/store/identifiers";
import type { StaffMember } from "@server/store/tables/team";
import {
  type EmployeeDetail,
  employeeDetailSchema,
  type TeamMember,
  type teamOperations,
} from "@/contract/team";

export function describeMember(firm: Firm, { employee, ...member }: StaffMember): TeamMember {
  const [firstName, ...otherNames] = member.displayName.split(/\s+/);
  return {
    id: member.id,
    firstName,
    lastName: otherNames.join(" "),
    initials: initialsOf(member.displayName),
    email: member.email,
    mobile: member.mobile,
    role: firm.namesById("roles").get(member.roleId) ?? "",
    designation: employee?.designation ?? null,
    department: employee?.department ?? null,
    status: member.status,
    hasEmployeeRecord: employee !== null,
  };
}

export function describeEmployee(firm: Firm, member: StaffMember): EmployeeDetail {
  const { employee } = member;
  const reportingTo = employee?.reportingTo ?? null;
  return {
    ...describeMember(firm, member),
    reportingTo,
    reportingToName: reportingTo && (firm.namesById("staff").get(reportingTo) ?? null),
    shift: employee?.shift ?? null,
    joiningDate: employee?.joiningDate ?? null,
    employeeCode: employee?.employeeCode ?? null,
    ...employee?.profile,
  };
}

export const team = defineHandlers<typeof teamOperations>({
  "team.list": {
    right: "team:view",
    run: ({ firm, staffInScope }, query) => {
      const staff = staffInScope();
      const page = firm.page("staff", query, { id: staff === "all" ? undefined : staff });
      return { ...page, items: page.items.map((member) => describeMember(firm, member)) };
    },
  },
  "team.listAssignableUsers": {
    right: "anyStaff",
    run: ({ firm }) => {
      const activeMembers = firm.list("staff").filter(canSignIn);
      const items = activeMembers.map((member) => {
        const { id, firstName, lastName, role } = describeMember(firm, member);
        return { id, firstName, lastName, role };
      });
      return { items };
    },
  },
  "team.get": {
    right: "team:view",
    run: ({ firm, staffInScope }, { id }) =>
      describeEmployee(firm, getMemberInScopeOrThrow(firm, staffInScope(), id)),
  },
  "team.me": { right: "anyStaff", run: ({ firm, caller }) => describeEmployee(firm, caller) },
  "team.addStaff": {
    right: "team:create",
    run: (request, fields) => {
      const { firm } = request;
      const { id, email, displayName, status, roleId } = firm.runInTransaction(() =>
        addStaff(request, fields, generateEmployeeCodes(firm)),
      );
      return { id, email, displayName, status, role: firm.nameOf("roles", roleId) };
    },
  },
  "team.import": {
    right: "team:create",
    run: (request, { rows }) => {
      const codes = generateEmployeeCodes(request.firm);
      return importRows(request.firm, rows, (fields) => addStaff(request, fields, codes));
    },
  },
  "team.update": {
    right: "team:edit",
    run: (request, { madeOf, ...changes }) => {
      const { firm } = request;
      const before = describeEmployee(firm, getEditableMemberOrThrow(request, changes.id));
      checkEditConflict(employeeDetailSchema, madeOf, before, { ...changes, ...changes.profile });
      return describeEmployee(firm, updateStaff(request, changes));
    },
  },
  "team.deactivate": {
    right: "team:edit",
    run: (request, { id }) => {
      const { firm } = request;
      const member = getEditableMemberOrThrow(request, id);
      const logDetails = { happened: "deactivated", summary: `deactivated ${member.displayName}` };
      const suspendedMember = revokeAccess(request, member, () =>
        firm.edit("staff", member.id, { status: "suspended" }, logDetails),
      );
      return describeEmployee(firm, suspendedMember);
    },
  },
  "team.reactivate": {
    right: "team:edit",
    run: (request, { id }) => {
      const { firm } = request;
      const member = getEditableMemberOrThrow(request, id);
      if (canSignIn(member)) return describeEmployee(firm, member);
      checkEmailAndMobileFree(request, member);
      checkRightsChange(request, {
        staff: [member],
        before: new Map(),
        after: getRoleAndOverrideRights(firm, member),
      });
      const logDetails = { happened: "reactivated", summary: `reactivated ${member.displayName}` };
      return describeEmployee(firm, firm.edit("staff", member.id, { status: "active" }, logDetails));
    },
  },
  "team.delete": {
    right: "team:delete",
    run: (request, { id, reassignToUserId }) => {
      const { firm } = request;
      const member = getEditableMemberOrThrow(request, id);
      revokeAccess(request, member, () => {
        reassignWork(request, member, reassignToUserId);
        firm.remove("staff", member.id);
      });
      return {};
    },
  },
  "team.stipendReport": {
    right: "team:view",
    run: ({ firm, staffInScope }) => {
      const staff = staffInScope();
      const members = firm.list("staff", staff === "all" ? {} : { id: staff });
      const items = members.filter(canSignIn).map(({ id: userId, displayName: employeeName, employee }) => ({
        userId,
        employeeName,
        designation: employee?.designation ?? null,
        department: employee?.department ?? null,
        monthlySalary: employee?.profile.monthlySalary ? Number(employee.profile.monthlySalary) : null,
      }));
      return { items };
    },
  },
});
