import { randomUUID } from "node:crypto";
import type { GrantableModule, PermissionAction } from "@/contract/constants/permissions";
import type { RoleGrantScope } from "@/contract/constants/roles";
import type { DemoFirm } from "./demoFirm";

interface OwnRole {
  name: string;
  description: string;
  scope: RoleGrantScope;
  can: { [Module in GrantableModule]?: PermissionAction[] };
}

const ROLES: OwnRole[] = [
  {
    name: "Audit Associate",
    description: "Audits and their working papers",
    scope: "team",
    can: {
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
    can: {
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
    can: {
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

/** The roles that the firm has made for itself. */
export function fillRoles({ records }: DemoFirm): void {
  for (const { name, description, scope, can } of ROLES) {
    const grants = Object.entries(can).flatMap(([module, actions]) =>
      actions.map((action) => ({ module, action, scope })),
    );
    records.write("roles", { id: randomUUID(), name, description, isSystem: false, grants });
  }
}
