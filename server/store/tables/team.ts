import type { StaffStatus } from "@/contract/choices/team";
import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import type { RoleGrant } from "@/contract/roles";
import type { EmployeeProfile } from "@/contract/team";
import { own, table } from "./table";

/** Somebody who signs in: a member of a firm's staff. */
export interface Staff {
  id: string;
  firmId: string;
  /** Trimmed and in small letters. */
  email: string;
  /** A plus, the country code, the number. */
  mobile: string | null;
  displayName: string;
  roleId: string;
  isOwner: boolean;
  status: StaffStatus;
  createdAt: string;
  /** An owner who only signed the firm up has none. */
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

/** What one member may do more, or less, than the role says. */
export interface PermissionOverrideRecord extends PermissionOverrideEntry {
  id: string;
  userId: string;
}

export const teamTables = {
  staff: table(own<Staff>(), {
    refers: { roleId: "roles" },
    noun: "member of staff",
    name: "displayName",
    find: ["email", "mobile", "roleId"],
    search: ["displayName", "email", "mobile"],
    order: "displayName",
    resource: "team",
  }),
  roles: table(own<RoleRecord>(), {
    noun: "role",
    name: "name",
    find: ["name"],
    unique: { name: "name" },
    order: "name",
    resource: "roles",
  }),
  permissionOverrides: table(own<PermissionOverrideRecord>(), {
    of: { userId: "staff" },
    noun: null,
    order: "module",
    resource: "team",
  }),
};
