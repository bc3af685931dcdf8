/** Where the app lists a module. Null means that it isn't listed there. */
interface ModulePlacement {
  /** What error messages call the module or its records. */
  called: string;
  sidebar: "main" | "registers" | null;
  /** The module's position in the command palette. */
  command: number | null;
  /** The module's position in the settings, among the modules that a firm can switch off. */
  switch: number | null;
  /**
   * "roles": only roles can grant rights on the module. "people": single staff members can also get rights of their
   * own.
   */
  rights: "roles" | "people" | null;
}
/** For modules without a screen. They only appear where the rights of a role are set. */
const RIGHTS_ONLY = {
  sidebar: null,
  command: null,
  switch: null,
  rights: "roles",
  isScreen: false,
} as const;

/**
 * All modules of Kavlo. Add a new module at the end, with the next numbers. At the next start of the server, the system
 * roles of all firms get their default rights on it.
 */
export const MODULES = {
  home: { called: "the home page", sidebar: "main", command: 1, switch: null, rights: null },
  leads: { called: "leads", sidebar: "main", command: 2, switch: 1, rights: "people" },
  clients: { called: "clients", sidebar: "main", command: 5, switch: 2, rights: "people" },
  clientGroups: { called: "client groups", sidebar: "main", command: 6, switch: 3, rights: "roles" },
  services: { called: "services", sidebar: "main", command: 4, switch: 4, rights: "people" },
  task: { called: "tasks", sidebar: "main", command: 3, switch: 5, rights: "people" },
  invoices: { called: "invoices", sidebar: "main", command: 12, switch: 6, rights: "people" },
  dsc: { called: "digital signatures", sidebar: "registers", command: 7, switch: 7, rights: "people" },
  secretarial: { called: "secretarial records", sidebar: "main", command: 8, switch: 8, rights: "roles" },
  license: { called: "licenses", sidebar: "registers", command: 9, switch: 9, rights: "people" },
  passwords: { called: "passwords", sidebar: "registers", command: 10, switch: 10, rights: "people" },
  documents: {
    called: "documents in and out",
    sidebar: "registers",
    command: 11,
    switch: 11,
    rights: "people",
  },
  team: { called: "staff records", sidebar: "main", command: 13, switch: 12, rights: "people" },
  compliance: { called: "compliance", sidebar: null, command: 14, switch: 14, rights: "people" },
  reports: { called: "reports", sidebar: "main", command: 15, switch: 13, rights: "people" },
  settings: { called: "settings", sidebar: null, command: 16, switch: null, rights: "roles" },
  actionCenter: { called: "the action center", sidebar: null, command: 17, switch: 16, rights: "roles" },
  visitors: { called: "visitors", sidebar: "main", command: null, switch: 15, rights: "roles" },
  sprintPlanner: { called: "sprints", sidebar: null, command: 18, switch: 17, rights: "roles" },
  agents: { called: "agents", sidebar: null, command: 19, switch: 18, rights: "roles" },
  whatsapp: { called: "WhatsApp", sidebar: null, command: null, switch: 19, rights: "roles" },
  timesheet: { called: "timesheets", sidebar: null, command: null, switch: null, rights: "roles" },
  attendanceLeave: {
    called: "attendance and leave",
    sidebar: null,
    command: null,
    switch: null,
    rights: "roles",
  },
  recurring: { called: "recurring work", ...RIGHTS_ONLY },
  billing: { called: "billing", ...RIGHTS_ONLY },
  calendar: { called: "the calendar", sidebar: null, command: null, switch: null, rights: "roles" },
  chat: { called: "chats", sidebar: null, command: null, switch: null, rights: "roles" },
  todo: { called: "to-dos", sidebar: null, command: null, switch: null, rights: "roles" },
  noticeManagement: { called: "notices", sidebar: null, command: null, switch: null, rights: "roles" },
  email: { called: "emails", sidebar: null, command: null, switch: null, rights: "roles" },
  fileManager: { called: "files", ...RIGHTS_ONLY },
  salesDashboard: { called: "the sales dashboard", ...RIGHTS_ONLY },
  reimbursement: { called: "reimbursements", sidebar: null, command: null, switch: null, rights: null },
} as const satisfies Record<string, ModulePlacement>;

type ModuleKey = keyof typeof MODULES;
type ModuleKeyWith<Placement> = {
  [Key in ModuleKey]: (typeof MODULES)[Key] extends Placement ? Key : never;
}[ModuleKey];
const moduleKeys = Object.keys(MODULES) as ModuleKey[];
const sortModulesBy = (position: "command" | "switch") =>
  moduleKeys
    .filter((key) => MODULES[key][position] !== null)
    .sort((one, other) => MODULES[one][position]! - MODULES[other][position]!);

/** The modules that have a screen or settings of their own. */
export type ModuleId = Exclude<ModuleKey, ModuleKeyWith<{ isScreen: false }>>;
export const moduleIds = moduleKeys.filter((key): key is ModuleId => !("isScreen" in MODULES[key]));

export const COMMAND_MODULES = sortModulesBy("command") as ModuleKeyWith<{ command: number }>[];
/** The modules that a firm can switch off, in the order in which the settings list them. */
export const TOGGLEABLE_MODULES = sortModulesBy("switch") as ModuleKeyWith<{ switch: number }>[];

/** The modules on which a role can have rights. */
export type GrantableModule = ModuleKeyWith<{ rights: string }>;
export const grantableModules = moduleKeys.filter(
  (key): key is GrantableModule => MODULES[key].rights !== null,
);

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

/** Grants every right. All permissions are written "module:action:scope". */
export const WILDCARD = "*:*:all";

/**
 * A right that an operation needs, such as "clients:edit". Roles can't grant rights on `home` and `reimbursement`,
 * because the server adds them automatically.
 */
export type Right = `${ModuleKey}:${PermissionAction}`;
