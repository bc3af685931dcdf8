import { randomUUID } from "node:crypto";
import type { Demo } from "./demoFirm";

export const OWNER = { name: "Ravi Iyer", email: "ravi@iyerqureshi.example", mobile: "+919880012345" };

type Person = [
  name: string,
  role: string,
  designation: string,
  department: string,
  reportsTo: string,
  salary: number,
];

const PEOPLE: Person[] = [
  ["Farhan Qureshi", "Manager", "Partner", "Audit", OWNER.name, 180000],
  ["Nisha Kulkarni", "Manager", "Manager", "Compliance", OWNER.name, 95000],
  ["Sameer Dutta", "Employee", "Senior Associate", "Direct Tax", "Farhan Qureshi", 68000],
  ["Ananya Prabhu", "Employee", "Senior Accountant", "Accounts", "Nisha Kulkarni", 56000],
  ["Tanvi Menon", "Employee", "Associate", "Compliance", "Nisha Kulkarni", 48000],
  ["Joseph Baptista", "Employee", "Associate", "Audit", "Farhan Qureshi", 47000],
  ["Meera Krishnan", "Employee", "Associate", "Direct Tax", "Sameer Dutta", 45000],
  ["Imran Shaikh", "Employee", "Senior Accountant", "Accounts", "Nisha Kulkarni", 54000],
  ["Divya Reddy", "Articleship Trainee", "Articleship Trainee", "Audit", "Joseph Baptista", 15000],
  ["Arjun Nair", "Articleship Trainee", "Articleship Trainee", "Compliance", "Tanvi Menon", 15000],
  ["Pooja Shetty", "Articleship Trainee", "Articleship Trainee", "Accounts", "Ananya Prabhu", 14000],
];

const HOURS_A_MONTH = 176;

/** The owner's colleagues: three that lead, five that work, three that learn. */
export function fillStaff({ records, firmId, member, day, at }: Demo): void {
  const owner = member(OWNER.name);
  const roles = new Map(records.list("roles").map(({ name, id }) => [name, id]));
  records.write("staff", {
    ...owner,
    employee: {
      employeeCode: "EMP-001",
      designation: "Partner",
      department: "Audit",
      reportingTo: null,
      shift: "general",
      joiningDate: day(-2900),
      profile: {},
    },
  });
  for (const [index, [name, role, designation, department, reportsTo, salary]] of PEOPLE.entries()) {
    const joined = -2400 + index * 190;
    records.write("staff", {
      id: randomUUID(),
      firmId,
      email: `${name.split(" ")[0].toLowerCase()}@iyerqureshi.example`,
      mobile: `+9198450${String(20147 + index * 311)}`,
      displayName: name,
      roleId: roles.get(role)!,
      isOwner: false,
      status: "active",
      createdAt: at(joined, "10:00"),
      employee: {
        employeeCode: `EMP-${String(index + 2).padStart(3, "0")}`,
        designation,
        department,
        reportingTo: member(reportsTo).id,
        shift: "general",
        joiningDate: day(joined),
        profile: { monthlySalary: `${salary}.00`, costPerHour: `${Math.round(salary / HOURS_A_MONTH)}.00` },
      },
    });
  }
}
