import { STAFF_IMPORT_LIMIT, staffStatuses } from "./choices/team";
import {
  boolean,
  date,
  email,
  emptyOutputSchema,
  idSchema,
  itemsOf,
  listOf,
  madeOf,
  matching,
  mobile,
  number,
  object,
  oneOf,
  type Read,
  text,
  uuid,
} from "./fields";
import { importResultSchema } from "./imports";
import { listQuerySchema, paginatedSchema } from "./lists";
import { get, post } from "./operation";

// Wherever this file says `id` of a member, it is the id of the account that signs in.

const staffStatusSchema = oneOf(staffStatuses);
const displayNameSchema = text({ min: 1, max: 200 });
const mobileSchema = mobile({ min: 6, max: 20 });
/** A role's name, matched exactly. */
const roleNameSchema = text({ min: 1, max: 100 });
const designationSchema = text({ min: 1, max: 200 });
const departmentSchema = text({ min: 1, max: 200 });
/** The id of one of the shifts in the firm's settings. */
const shiftSchema = text({ max: 100 });

const emptiable = (max: number) => text({ max }).nullable().optional();

/** Rupees as text. */
const moneyString = () =>
  matching(/^\d+(\.\d{1,2})?$/, "Must be a non-negative number with at most 2 decimal places", { max: 16 });

export const addressSchema = object({
  line1: emptiable(200),
  line2: emptiable(200),
  city: emptiable(100),
  state: emptiable(100),
  pincode: emptiable(20),
  country: emptiable(100),
});
export type Address = Read<typeof addressSchema>;

const employeeProfileFields = {
  dateOfBirth: date().nullable().optional(),
  gender: emptiable(50),
  idProofType: emptiable(100),
  idProofNumber: emptiable(100),
  maritalStatus: emptiable(50),
  bloodGroup: emptiable(10),
  educationSummary: emptiable(1000),
  fatherName: emptiable(200),
  motherName: emptiable(200),
  emergencyContactName: emptiable(200),
  emergencyContactPhone: emptiable(20),
  presentAddress: addressSchema.nullable().optional(),
  permanentAddress: addressSchema.nullable().optional(),
  sameAsPresent: boolean().optional(),
  monthlySalary: moneyString().nullable().optional(),
  /** What an hour of the member's time costs the firm, and what clients are billed for it. */
  costPerHour: moneyString().nullable().optional(),
  billingRatePerHour: moneyString().nullable().optional(),
  resignationDate: date().nullable().optional(),
  confirmationDate: date().nullable().optional(),
};
export const employeeProfileFieldsSchema = object(employeeProfileFields);
export type EmployeeProfile = Read<typeof employeeProfileFieldsSchema>;

export const addStaffInputSchema = object({
  email: email(320),
  displayName: displayNameSchema,
  mobile: mobileSchema.optional(),
  role: roleNameSchema.default("Employee"),
  designation: designationSchema.optional(),
  department: departmentSchema.optional(),
  reportingTo: uuid().optional(),
  shift: shiftSchema.optional(),
  joiningDate: date().optional(),
  profile: employeeProfileFieldsSchema.optional(),
});
export const addStaffOutputSchema = object({
  id: uuid(),
  email: text(),
  displayName: text(),
  status: staffStatusSchema,
  role: text(),
});
export const importStaffInputSchema = object({
  rows: listOf(addStaffInputSchema, { min: 1, max: STAFF_IMPORT_LIMIT }),
});

export const teamMemberSchema = object({
  id: uuid(),
  firstName: text(),
  lastName: text(),
  initials: text(),
  email: text().nullable(),
  mobile: text().nullable(),
  role: text(),
  designation: text().nullable(),
  department: text().nullable(),
  status: staffStatusSchema,
  /** False for an owner who signed the firm up and was never added as staff. Nobody can report to such a member. */
  hasEmployeeRecord: boolean(),
});
export type TeamMember = Read<typeof teamMemberSchema>;

export const employeeDetailSchema = object({
  ...teamMemberSchema.shape,
  reportingTo: uuid().nullable(),
  reportingToName: text().nullable(),
  shift: text().nullable(),
  joiningDate: text().nullable(),
  employeeCode: text().nullable(),
  ...employeeProfileFields,
});
export type EmployeeDetail = Read<typeof employeeDetailSchema>;

/** The address that a member signs in with stays. Null empties a field. */
export const updateEmployeeInputSchema = object({
  id: uuid(),
  displayName: displayNameSchema.optional(),
  mobile: mobileSchema.nullable().optional(),
  role: roleNameSchema.optional(),
  designation: designationSchema.nullable().optional(),
  department: departmentSchema.nullable().optional(),
  reportingTo: uuid().nullable().optional(),
  shift: shiftSchema.nullable().optional(),
  joiningDate: date().nullable().optional(),
  profile: employeeProfileFieldsSchema.optional(),
  /** Those of the profile stand among the others. */
  madeOf: madeOf(),
});
export const deleteStaffInputSchema = object({
  id: uuid(),
  /** Who takes over the member's open tasks and leads and his clients. Without anybody they are left unassigned. */
  reassignToUserId: uuid().optional(),
});

export const stipendReportRowSchema = object({
  userId: uuid(),
  employeeName: text(),
  designation: text().nullable(),
  department: text().nullable(),
  monthlySalary: number().nullable(),
});
export type StipendReportRow = Read<typeof stipendReportRowSchema>;

/** Somebody to whom work can be given. */
export const assignableUserSchema = object({
  id: uuid(),
  firstName: text(),
  lastName: text(),
  role: text(),
});
export type AssignableUser = Read<typeof assignableUserSchema>;

export const teamOperations = {
  "team.addStaff": post("/v1/team/staff", addStaffInputSchema, addStaffOutputSchema),
  "team.import": post("/v1/team/import", importStaffInputSchema, importResultSchema),
  "team.list": get("/v1/team", listQuerySchema, paginatedSchema(teamMemberSchema)),
  "team.listAssignableUsers": get(
    "/v1/team/assignable-users",
    emptyOutputSchema,
    itemsOf(assignableUserSchema),
  ),
  "team.get": get("/v1/team/detail", idSchema, employeeDetailSchema),
  "team.me": get("/v1/team/me", emptyOutputSchema, employeeDetailSchema),
  "team.update": post("/v1/team/update", updateEmployeeInputSchema, employeeDetailSchema),
  "team.deactivate": post("/v1/team/deactivate", idSchema, employeeDetailSchema),
  "team.reactivate": post("/v1/team/reactivate", idSchema, employeeDetailSchema),
  "team.delete": post("/v1/team/delete", deleteStaffInputSchema, emptyOutputSchema),
  "team.stipendReport": get("/v1/team/stipend-report", emptyOutputSchema, itemsOf(stipendReportRowSchema)),
};
