import { randomUUID } from "node:crypto";
import type { GrantableModule, PermissionAction } from "@/contract/constants/permissions";
import type { RoleGrantScope } from "@/contract/constants/roles";
import type { DemoFirm } from "./demoFirm";

interface CustomRole {
  name: string;
  description: string;
  scope: RoleGrantScope;
  permissions: { [Module in GrantableModule]?: PermissionAction[] };
}

const ROLES: CustomRole[] = [
  {
    name: "Audit Associate",
    description: "Audits and their working papers",
    scope: "team",
    permissions: {
      clients: ["view"],
      services: ["view"],
      task: ["view", "create", "edit"],
      documents: ["view", "create"],
      compliance: ["view"],
      calendar: ["view"],
      timesheet: ["view", "create", "edit"],
      attendanceLeave: ["view", "create"],
      todo: ["view", "create", "edit"],
    },
  },
  {
    name: "Front Desk",
    description: "Visitors, calendar, documents in and out",
    scope: "all",
    permissions: {
      clients: ["view"],
      visitors: ["view", "create", "edit"],
      documents: ["view", "create", "edit"],
      calendar: ["view", "create", "edit"],
      attendanceLeave: ["view", "create"],
    },
  },
  {
    name: "GST Associate",
    description: "Files returns for assigned clients",
    scope: "own",
    permissions: {
      clients: ["view", "edit", "export"],
      clientGroups: ["view"],
      services: ["view"],
      task: ["view", "create", "edit", "export"],
      dsc: ["view", "create", "edit"],
      passwords: ["view", "reveal"],
      compliance: ["view", "edit", "export"],
      calendar: ["view"],
      timesheet: ["view", "create", "edit"],
      attendanceLeave: ["view", "create"],
      todo: ["view", "create", "edit"],
    },
  },
];

/** Creates custom roles in addition to the built-in ones. */
export function fillRoles({ records }: DemoFirm): void {
  for (const { name, description, scope, permissions } of ROLES) {
    const grants = Object.entries(permissions).flatMap(([module, actions]) =>
      actions.map((action) => ({ module, action, scope })),
    );
    records.write("roles", { id: randomUUID(), name, description, isSystem: false, grants });
  }
}
