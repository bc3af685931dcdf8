/** Where an area is found. What is null is left out there on purpose. */
interface Places {
  /** What refusals call its records. */
  called: string;
  sidebar: "main" | "registers" | null;
  /** Its place among the commands, for what can be gone to by name. */
  command: number | null;
  /** Its place among the firm's switches, for what a firm can do without. */
  switch: number | null;
  /** Who is given rights on it: roles, or also single people beside their role. */
  rights: "roles" | "people" | null;
}
/** Some exist for rights alone. */
const FOR_RIGHTS_ALONE = {
  sidebar: null,
  command: null,
  switch: null,
  rights: "roles",
  isScreen: false,
} as const;

/**
 * Every area of Kavlo, with where it is found. A new one goes last, with the next numbers: each firm's Admins and Managers
 * get all rights on it at the next start.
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
  recurring: { called: "recurring work", ...FOR_RIGHTS_ALONE },
  billing: { called: "billing", ...FOR_RIGHTS_ALONE },
  calendar: { called: "the calendar", sidebar: null, command: null, switch: null, rights: "roles" },
  chat: { called: "chats", sidebar: null, command: null, switch: null, rights: "roles" },
  todo: { called: "to-dos", sidebar: null, command: null, switch: null, rights: "roles" },
  noticeManagement: { called: "notices", sidebar: null, command: null, switch: null, rights: "roles" },
  email: { called: "emails", sidebar: null, command: null, switch: null, rights: "roles" },
  fileManager: { called: "files", ...FOR_RIGHTS_ALONE },
  salesDashboard: { called: "the sales dashboard", ...FOR_RIGHTS_ALONE },
  reimbursement: { called: "reimbursements", sidebar: null, command: null, switch: null, rights: null },
} as const satisfies Record<string, Places>;

type Area = keyof typeof MODULES;
type AreaWith<Place> = { [A in Area]: (typeof MODULES)[A] extends Place ? A : never }[Area];
const areas = Object.keys(MODULES) as Area[];
const placed = (by: "command" | "switch") =>
  areas
    .filter((area) => MODULES[area][by] !== null)
    .sort((one, other) => MODULES[one][by]! - MODULES[other][by]!);

/** The areas that have screens, or settings of their own. */
export type ModuleId = Exclude<Area, AreaWith<{ isScreen: false }>>;
export const moduleIds = areas.filter((area): area is ModuleId => !("isScreen" in MODULES[area]));

export const COMMANDED_MODULES = placed("command") as AreaWith<{ command: number }>[];
/** Those that a firm can do without, in the order in which its settings list them. */
export const TOGGLEABLE_MODULES = placed("switch") as AreaWith<{ switch: number }>[];

/** What a role can grant rights on. */
export type GrantableModule = AreaWith<{ rights: string }>;
export const grantableModules = areas.filter(
  (area): area is GrantableModule => MODULES[area].rights !== null,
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

/** Every right there is, as a "module:action:scope" text. */
export const WILDCARD = "*:*:all";

/** What it takes to ask for something. Two modules have rights that no role grants by itself. */
export type Right = `${Area}:${PermissionAction}`;
