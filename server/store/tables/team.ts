import type { StaffStatus } from "@/contract/constants/team";
import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import type { RoleGrant } from "@/contract/roles";
import type { EmployeeProfile } from "@/contract/team";
import { serverOnly, table } from "./table";

/** A staff member's account. */
export interface StaffMember {
  id: string;
  firmId: string;
  /** In lower case, without surrounding spaces. */
  email: string;
  /** With a plus sign and the country code: "+919876543210". */
  mobile: string | null;
  displayName: string;
  roleId: string;
  isOwner: boolean;
  status: StaffStatus;
  createdAt: string;
  /** Null for an owner who has registered the firm but isn't an employee. */
  employee: EmployeeRecord | null;
}

export interface EmployeeRecord {
  employeeCode: string | null;
  designation: string | null;
  department: string | null;
  reportingTo: string | null;
  shift: string | null;
  joiningDate: string | null;
  profile: EmployeeProfile;
}

export interface RoleRecord {
  id: string;
  name: string;
  description: string | null;
  isSystem: boolean;
  grants: RoleGrant[];
}

/** A right that one staff member has in addition to their role, or that is taken from them. */
export interface PermissionOverrideRecord extends PermissionOverrideEntry {
  id: string;
  userId: string;
}

export const teamTables = {
  staff: table(serverOnly<StaffMember>(), {
    references: { roleId: "roles" },
    noun: "staff member",
    name: "displayName",
    indexes: ["email", "mobile", "roleId"],
    search: ["displayName", "email", "mobile"],
    order: "displayName",
    resource: "team",
  }),
  roles: table(serverOnly<RoleRecord>(), {
    noun: "role",
    name: "name",
    indexes: ["name"],
    unique: { name: "name" },
    order: "name",
    resource: "roles",
  }),
  permissionOverrides: table(serverOnly<PermissionOverrideRecord>(), {
    parents: { userId: "staff" },
    noun: null,
    order: "module",
    resource: "team",
  }),
};
