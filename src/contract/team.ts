import { STAFF_IMPORT_LIMIT, staffStatuses } from "./constants/team";
import {
  boolean,
  date,
  email,
  emptyOutputSchema,
  type Infer,
  idSchema,
  itemsSchema,
  listOf,
  madeOf,
  mobile,
  number,
  object,
  oneOf,
  text,
  textMatching,
  uuid,
} from "./fields";
import { importResultSchema } from "./imports";
import { listQuerySchema, paginatedSchema } from "./lists";
import { get, post } from "./operation";

// In this file, the `id` of a staff member is the id of the account with which they sign in.

const staffStatusSchema = oneOf(staffStatuses);
const displayNameSchema = text({ min: 1, max: 200 });
const mobileSchema = mobile({ min: 6, max: 20 });
/** The name of one of the firm's roles. Upper and lower case matter. */
const roleNameSchema = text({ min: 1, max: 100 });
const designationSchema = text({ min: 1, max: 200 });
const departmentSchema = text({ min: 1, max: 200 });
/** The id of one of the shifts in the firm's settings. */
const shiftSchema = text({ max: 100 });

const nullableText = (maxLength: number) => text({ max: maxLength }).nullable().optional();

/** An amount in rupees as text, such as "1500.50". */
const moneyString = () =>
  textMatching(/^\d+(\.\d{1,2})?$/, "Must be a non-negative number with at most 2 decimal places", {
    max: 16,
  });

export const addressSchema = object({
  line1: nullableText(200),
  line2: nullableText(200),
  city: nullableText(100),
  state: nullableText(100),
  pincode: nullableText(20),
  country: nullableText(100),
});
export type Address = Infer<typeof addressSchema>;

const employeeProfileFields = {
  dateOfBirth: date().nullable().optional(),
  gender: nullableText(50),
  idProofType: nullableText(100),
  idProofNumber: nullableText(100),
  maritalStatus: nullableText(50),
  bloodGroup: nullableText(10),
  educationSummary: nullableText(1000),
  fatherName: nullableText(200),
  motherName: nullableText(200),
  emergencyContactName: nullableText(200),
  emergencyContactPhone: nullableText(20),
  presentAddress: addressSchema.nullable().optional(),
  permanentAddress: addressSchema.nullable().optional(),
  sameAsPresent: boolean().optional(),
  monthlySalary: moneyString().nullable().optional(),
  /** What an hour of the staff member's work costs the firm. `billingRatePerHour` is what clients pay. */
  costPerHour: moneyString().nullable().optional(),
  billingRatePerHour: moneyString().nullable().optional(),
  resignationDate: date().nullable().optional(),
  confirmationDate: date().nullable().optional(),
};
export const employeeProfileFieldsSchema = object(employeeProfileFields);
export type EmployeeProfile = Infer<typeof employeeProfileFieldsSchema>;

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
  /**
   * False for owners who registered the firm and were never added as staff. No other staff member can report to them.
   */
  hasEmployeeRecord: boolean(),
});
export type TeamMember = Infer<typeof teamMemberSchema>;

export const employeeDetailSchema = object({
  ...teamMemberSchema.shape,
  reportingTo: uuid().nullable(),
  reportingToName: text().nullable(),
  shift: text().nullable(),
  joiningDate: text().nullable(),
  employeeCode: text().nullable(),
  ...employeeProfileFields,
});
export type EmployeeDetail = Infer<typeof employeeDetailSchema>;

/** Null clears a field. The e-mail address can't be changed, because the staff member signs in with it. */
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
  /** Has the fields of `profile` beside the others, not nested in `profile`. */
  madeOf: madeOf(),
});
export const deleteStaffInputSchema = object({
  id: uuid(),
  /** The staff member who takes over the open tasks, leads and clients. If absent, these become unassigned. */
  reassignToUserId: uuid().optional(),
});

export const stipendReportRowSchema = object({
  userId: uuid(),
  employeeName: text(),
  designation: text().nullable(),
  department: text().nullable(),
  monthlySalary: number().nullable(),
});
export type StipendReportRow = Infer<typeof stipendReportRowSchema>;

/** A staff member to whom work can be assigned. */
export const assignableUserSchema = object({
  id: uuid(),
  firstName: text(),
  lastName: text(),
  role: text(),
});
export type AssignableUser = Infer<typeof assignableUserSchema>;

export const teamOperations = {
  "team.addStaff": post("/v1/team/staff", addStaffInputSchema, addStaffOutputSchema),
  "team.import": post("/v1/team/import", importStaffInputSchema, importResultSchema),
  "team.list": get("/v1/team", listQuerySchema, paginatedSchema(teamMemberSchema)),
  "team.listAssignableUsers": get(
    "/v1/team/assignable-users",
    emptyOutputSchema,
    itemsSchema(assignableUserSchema),
  ),
  "team.get": get("/v1/team/detail", idSchema, employeeDetailSchema),
  "team.me": get("/v1/team/me", emptyOutputSchema, employeeDetailSchema),
  "team.update": post("/v1/team/update", updateEmployeeInputSchema, employeeDetailSchema),
  "team.deactivate": post("/v1/team/deactivate", idSchema, employeeDetailSchema),
  "team.reactivate": post("/v1/team/reactivate", idSchema, employeeDetailSchema),
  "team.delete": post("/v1/team/delete", deleteStaffInputSchema, emptyOutputSchema),
  "team.stipendReport": get(
    "/v1/team/stipend-report",
    emptyOutputSchema,
    itemsSchema(stipendReportRowSchema),
  ),
};
