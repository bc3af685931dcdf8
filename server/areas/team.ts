import { importRows } from "@server/business/importRows";
import { handOver, shutOut } from "@server/business/leaving";
import {
  addStaff,
  changeStaff,
  employeeCodes,
  needEditable,
  needMember,
  needOwnAddresses,
} from "@server/business/staff";
import { answers } from "@server/door/answers";
import { checkRightsChange, grantedTo, maySignIn } from "@server/door/rights";
import type { Firm } from "@server/store/firm";
import { initialsOf } from "@server/store/identifiers";
import { checkMadeOf } from "@server/store/madeOf";
import type { Staff } from "@server/store/tables/team";
import {
  type EmployeeDetail,
  employeeDetailSchema,
  type TeamMember,
  type teamOperations,
} from "@/contract/team";

export function describeMember(firm: Firm, { employee, ...member }: Staff): TeamMember {
  const [firstName, ...others] = member.displayName.split(/\s+/);
  return {
    id: member.id,
    firstName,
    lastName: others.join(" "),
    initials: initialsOf(member.displayName),
    email: member.email,
    mobile: member.mobile,
    role: firm.names("roles").get(member.roleId) ?? "",
    designation: employee?.designation ?? null,
    department: employee?.department ?? null,
    status: member.status,
    hasEmployeeRecord: employee !== null,
  };
}

export function describeEmployee(firm: Firm, member: Staff): EmployeeDetail {
  const { employee } = member;
  const reportingTo = employee?.reportingTo ?? null;
  return {
    ...describeMember(firm, member),
    reportingTo,
    reportingToName: reportingTo && (firm.names("staff").get(reportingTo) ?? null),
    shift: employee?.shift ?? null,
    joiningDate: employee?.joiningDate ?? null,
    employeeCode: employee?.employeeCode ?? null,
    ...employee?.profile,
  };
}

export const team = answers<typeof teamOperations>({
  "team.list": {
    right: "team:view",
    run: ({ firm, within }, query) => {
      const staff = within();
      const page = firm.page("staff", query, { id: staff === "all" ? undefined : staff });
      return { ...page, items: page.items.map((member) => describeMember(firm, member)) };
    },
  },
  "team.listAssignableUsers": {
    right: "member",
    run: ({ firm }) => {
      const working = firm.list("staff").filter(maySignIn);
      const items = working.map((member) => {
        const { id, firstName, lastName, role } = describeMember(firm, member);
        return { id, firstName, lastName, role };
      });
      return { items };
    },
  },
  "team.get": {
    right: "team:view",
    run: ({ firm, within }, { id }) => describeEmployee(firm, needMember(firm, within(), id)),
  },
  "team.me": { right: "member", run: ({ firm, caller }) => describeEmployee(firm, caller) },
  "team.addStaff": {
    right: "team:create",
    run: (request, fields) => {
      const { firm } = request;
      const { id, email, displayName, status, roleId } = firm.together(() =>
        addStaff(request, fields, employeeCodes(firm)),
      );
      return { id, email, displayName, status, role: firm.nameOf("roles", roleId) };
    },
  },
  "team.import": {
    right: "team:create",
    run: (request, { rows }) => {
      const codes = employeeCodes(request.firm);
      return importRows(request.firm, rows, (fields) => addStaff(request, fields, codes));
    },
  },
  "team.update": {
    right: "team:edit",
    run: (request, { madeOf, ...changes }) => {
      const { firm } = request;
      const before = describeEmployee(firm, needEditable(request, changes.id));
      checkMadeOf(employeeDetailSchema, madeOf, before, { ...changes, ...changes.profile });
      return describeEmployee(firm, changeStaff(request, changes));
    },
  },
  "team.deactivate": {
    right: "team:edit",
    run: (request, { id }) => {
      const { firm } = request;
      const member = needEditable(request, id);
      const told = { happened: "deactivated", summary: `deactivated ${member.displayName}` };
      const changed = shutOut(request, member, () =>
        firm.edit("staff", member.id, { status: "suspended" }, told),
      );
      return describeEmployee(firm, changed);
    },
  },
  "team.reactivate": {
    right: "team:edit",
    run: (request, { id }) => {
      const { firm } = request;
      const member = needEditable(request, id);
      if (maySignIn(member)) return describeEmployee(firm, member);
      needOwnAddresses(request, member);
      checkRightsChange(request, { staff: [member], before: new Map(), after: grantedTo(firm, member) });
      const told = { happened: "reactivated", summary: `reactivated ${member.displayName}` };
      return describeEmployee(firm, firm.edit("staff", member.id, { status: "active" }, told));
    },
  },
  "team.delete": {
    right: "team:delete",
    run: (request, { id, reassignToUserId }) => {
      const { firm } = request;
      const member = needEditable(request, id);
      shutOut(request, member, () => {
        handOver(request, member, reassignToUserId);
        firm.remove("staff", member.id);
      });
      return {};
    },
  },
  "team.stipendReport": {
    right: "team:view",
    run: ({ firm, within }) => {
      const staff = within();
      const members = firm.list("staff", staff === "all" ? {} : { id: staff });
      const items = members.filter(maySignIn).map(({ id: userId, displayName: employeeName, employee }) => ({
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
