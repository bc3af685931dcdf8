import { randomUUID } from "node:crypto";
import type { DemoFirm } from "./demoFirm";

export const OWNER = { name: "Ravi Iyer", email: "ravi@iyerqureshi.example", mobile: "+919880012345" };

type StaffRow = [
  name: string,
  role: string,
  designation: string,
  department: string,
  reportsTo: string,
  salary: number,
];

const STAFF: StaffRow[] = [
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
/** Clients pay this many times the cost of an hour. */
const BILLING_RATE_FACTOR = 3;

type PersonalDetails = [
  birth: string,
  gender: string,
  bloodGroup: string,
  education: string,
  emergencyContact: string,
  street: string,
];

/** In the same order as `STAFF`. */
const PERSONAL_DETAILS: PersonalDetails[] = [
  ["1981-03-22", "Male", "O+", "CA", "Sana Qureshi", "7, Palace Cross Road"],
  ["1989-08-14", "Female", "B+", "CA", "Rohan Kulkarni", "14, Second Cross, Ring Road"],
  ["1990-11-02", "Male", "A+", "CA", "Ritu Dutta", "221, Fourth Main, Domlur"],
  ["1992-05-30", "Female", "O+", "M.Com.", "Kiran Prabhu", "9, Temple Street"],
  ["1995-01-17", "Female", "AB+", "CS", "Leela Menon", "33, Lake View Road"],
  ["1994-09-08", "Male", "B+", "CA Inter", "Maria Baptista", "5, Church Lane"],
  ["1996-12-11", "Female", "O-", "CA Inter", "Gopal Krishnan", "18, Eighth Main, Jayanagar"],
  ["1991-07-25", "Male", "A-", "M.Com.", "Farah Shaikh", "102, Market Road"],
  ["2003-04-19", "Female", "B+", "B.Com.", "Suresh Reddy", "61, Garden Layout"],
  ["2003-10-06", "Male", "O+", "B.Com.", "Latha Nair", "12, Station Road"],
  ["2004-02-28", "Female", "A+", "B.Com.", "Mohan Shetty", "4, Park Avenue"],
];

export function fillStaff({ records, firmId, getStaffMember, dayFromToday, timestampAt }: DemoFirm): void {
  const owner = getStaffMember(OWNER.name);
  const roles = new Map(records.list("roles").map(({ name, id }) => [name, id]));
  records.write("staff", {
    ...owner,
    createdAt: timestampAt(-2900, "10:00"),
    employee: {
      employeeCode: "EMP-001",
      designation: "Partner",
      department: "Audit",
      reportingTo: null,
      shift: "general",
      joiningDate: dayFromToday(-2900),
      // The owner has no salary, but an hourly rate.
      profile: { costPerHour: "1200.00", billingRatePerHour: "3600.00" },
    },
  });
  for (const [index, [name, role, designation, department, reportsTo, salary]] of STAFF.entries()) {
    // The last three are trainees. They stay for two years, so they can't have joined earlier than that.
    const joiningDay = -1880 + index * 150;
    const costPerHour = Math.round(salary / HOURS_A_MONTH);
    const [dateOfBirth, gender, bloodGroup, educationSummary, emergencyContactName, line1] =
      PERSONAL_DETAILS[index];
    records.write("staff", {
      id: randomUUID(),
      firmId,
      email: `${name.split(" ")[0].toLowerCase()}@iyerqureshi.example`,
      mobile: `+9198450${String(20147 + index * 311)}`,
      displayName: name,
      roleId: roles.get(role)!,
      isOwner: false,
      status: "active",
      createdAt: timestampAt(joiningDay, "10:00"),
      employee: {
        employeeCode: `EMP-${String(index + 2).padStart(3, "0")}`,
        designation,
        department,
        reportingTo: getStaffMember(reportsTo).id,
        shift: "general",
        joiningDate: dayFromToday(joiningDay),
        profile: {
          dateOfBirth,
          gender,
          bloodGroup,
          educationSummary,
          emergencyContactName,
          emergencyContactPhone: `98450${77120 + index * 41}`,
          presentAddress: { line1, city: "Bengaluru", state: "Karnataka", country: "India" },
          monthlySalary: `${salary}.00`,
          costPerHour: `${costPerHour}.00`,
          billingRatePerHour: `${costPerHour * BILLING_RATE_FACTOR}.00`,
        },
      },
    });
  }
  // Ananya does the firm's own bookkeeping.
  records.write("permissionOverrides", {
    id: randomUUID(),
    userId: getStaffMember("Ananya Prabhu").id,
    module: "invoices",
    action: "view",
    effect: "grant",
    scope: "all",
  });
}
