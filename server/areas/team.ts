import { answers } from "@server/answers";
import { initialsOf } from "@server/identifiers";
import type { Staff } from "@server/records";
import type { Firm } from "@server/store";
import type { EmployeeDetail, TeamMember, teamOperations } from "@/contract/team";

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

export const team = answers<Pick<typeof teamOperations, "team.me">>({
  "team.me": { right: "member", run: ({ firm, caller }) => describeEmployee(firm, caller) },
});
