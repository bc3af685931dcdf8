/** The areas that rights and the firm's module switches speak of. */
export const moduleIds = [
  "home",
  "leads",
  "services",
  "clients",
  "clientGroups",
  "task",
  "dsc",
  "secretarial",
  "license",
  "passwords",
  "documents",
  "invoices",
  "team",
  "compliance",
  "reports",
  "settings",
  "actionCenter",
  "visitors",
  "email",
  "chat",
  "whatsapp",
  "calendar",
  "todo",
  "sprintPlanner",
  "agents",
  "attendanceLeave",
  "reimbursement",
  "noticeManagement",
  "timesheet",
] as const;
export type ModuleId = (typeof moduleIds)[number];

/** Those that a firm can do without, in the order in which its settings list them. */
export const TOGGLEABLE_MODULES = [
  "leads",
  "clients",
  "clientGroups",
  "services",
  "task",
  "invoices",
  "dsc",
  "secretarial",
  "license",
  "passwords",
  "documents",
  "team",
  "reports",
  "compliance",
  "visitors",
  "actionCenter",
  "sprintPlanner",
  "agents",
  "whatsapp",
] as const satisfies ModuleId[];

export const permissionActions = [
  "view",
  "create",
  "edit",
  "delete",
  "approve",
  "export",
  "reveal",
  "manage",
] as const;
export type PermissionAction = (typeof permissionActions)[number];

/** Every right there is, as a "module:action:scope" text. */
export const WILDCARD = "*:*:all";

/** What a role can grant rights on. Some areas exist for rights alone. */
export const grantableModules = [
  "leads",
  "clients",
  "clientGroups",
  "services",
  "task",
  "invoices",
  "dsc",
  "secretarial",
  "license",
  "passwords",
  "documents",
  "team",
  "compliance",
  "reports",
  "settings",
  "actionCenter",
  "visitors",
  "sprintPlanner",
  "agents",
  "whatsapp",
  "timesheet",
  "attendanceLeave",
  "recurring",
  "billing",
  "calendar",
  "chat",
  "todo",
  "noticeManagement",
  "email",
  "fileManager",
  "salesDashboard",
] as const;
export type GrantableModule = (typeof grantableModules)[number];

/** What it takes to ask for something. Two modules have rights that no role grants by itself. */
export type Right = `${GrantableModule | "home" | "reimbursement"}:${PermissionAction}`;
