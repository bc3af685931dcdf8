import { answers } from "@server/answers";
import type { Firm } from "@server/firm";
import { initialsOf } from "@server/identifiers";
import { Refusal } from "@server/refusal";
import { maySignIn } from "@server/rights";
import type { Staff } from "@server/tables/team";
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

type Built = "team.list" | "team.listAssignableUsers" | "team.get" | "team.me";
export const team = answers<Pick<typeof teamOperations, Built>>({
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
    run: ({ firm, within }, { id }) => {
      const member = firm.need("staff", id);
      const staff = within();
      if (staff !== "all" && !staff.has(member.id)) {
        throw new Refusal("not_found", "This person isn't among those who report to you.");
      }
      return describeEmployee(firm, member);
    },
  },
  "team.me": { right: "member", run: ({ firm, caller }) => describeEmployee(firm, caller) },
});
