import type { LucideIcon } from "lucide-react";
import type { AgentModule } from "@/contract/choices/agents";
import type { InvoiceDocumentType } from "@/contract/choices/invoices";
import type { ModuleId } from "@/contract/choices/permissions";
import { MODULE_META } from "./modules";

export type SalesReportId =
  | "masterSales"
  | "salesByClient"
  | "paymentReceived"
  | "receivable"
  | "revenueByUser"
  | "proposal"
  | "proformaInvoiceReport"
  | "gstReport"
  | "invoiceConsolidate";

/** Every kind of view with what its screen needs to know. */
interface ViewParameters {
  home: unknown;
  leads: unknown;
  leadDetail: { leadId: string };
  convertLeadToClient: { leadId: string };
  servicesList: unknown;
  /** Without an id a new service, with one that service's edit form; `clientAdd` likewise. */
  serviceAdd: { serviceId?: string };
  serviceDetail: { serviceId: string };
  clientsList: unknown;
  clientAdd: { clientId?: string };
  clientDetail: { clientId: string; initialTab?: string };
  clientGroupsList: unknown;
  clientGroupDetail: { groupId: string };
  task: unknown;
  taskDetail: { taskId: string };
  dscList: unknown;
  dscDetail: { dscId: string };
  secretarial: unknown;
  licenseList: unknown;
  licenseDetail: { licenseId: string };
  passwordsList: unknown;
  passwordDetail: { passwordId: string };
  documents: unknown;
  invoices: { initialTab?: string };
  /** `editingId` is the document being edited, `initialTaskId` the task being billed. */
  invoiceAdd: {
    documentType?: InvoiceDocumentType;
    editingId?: string;
    initialClientId?: string;
    initialTaskId?: string;
  };
  invoiceDoc: { invoiceId: string };
  team: unknown;
  teamDetail: { employeeId: string };
  compliance: unknown;
  reports: unknown;
  salesAnalyticsDashboard: unknown;
  salesReport: { reportId: SalesReportId };
  tasksReport: { groupBy: "client" | "user" | "service" | "billing" | "none" };
  dscRegisterReport: { filter: "active" | "expired" | "office" | "client" };
  licensesReport: { filter: "active" | "expired" };
  attendanceReport: unknown;
  timesheetReport: unknown;
  employeeStipendReport: unknown;
  profitabilityReport: unknown;
  settings: unknown;
  settingsDetail: { page: string };
  actionCenter: unknown;
  visitors: unknown;
  email: unknown;
  chat: unknown;
  whatsapp: unknown;
  calendar: unknown;
  todo: unknown;
  sprintPlanner: unknown;
  /** `module` is the filter to start with; without it the log shows all modules. */
  activityLog: { module?: string };
  agentCenter: unknown;
  agentModuleList: { module: AgentModule };
  agentBuilder: { module: AgentModule; ruleId?: string };
}

export type ViewKind = keyof ViewParameters;
/** A place that one can go to: a kind of view and its parameters. */
export type ViewDescriptor = { [K in ViewKind]: { kind: K } & ViewParameters[K] }[ViewKind];

/** What a module opens with. */
export const MODULE_DEFAULT_VIEW: Record<ModuleId, ViewDescriptor> = {
  home: { kind: "home" },
  leads: { kind: "leads" },
  services: { kind: "servicesList" },
  clients: { kind: "clientsList" },
  clientGroups: { kind: "clientGroupsList" },
  task: { kind: "task" },
  dsc: { kind: "dscList" },
  secretarial: { kind: "secretarial" },
  license: { kind: "licenseList" },
  passwords: { kind: "passwordsList" },
  documents: { kind: "documents" },
  invoices: { kind: "invoices" },
  team: { kind: "team" },
  compliance: { kind: "compliance" },
  reports: { kind: "reports" },
  settings: { kind: "settings" },
  actionCenter: { kind: "actionCenter" },
  visitors: { kind: "visitors" },
  email: { kind: "email" },
  chat: { kind: "chat" },
  whatsapp: { kind: "whatsapp" },
  calendar: { kind: "calendar" },
  todo: { kind: "todo" },
  sprintPlanner: { kind: "sprintPlanner" },
  agents: { kind: "agentCenter" },
  attendanceLeave: { kind: "team" },
  reimbursement: { kind: "team" },
  noticeManagement: { kind: "home" },
  timesheet: { kind: "home" },
};

const MODULE_OF_KIND: Record<ViewKind, ModuleId> = {
  home: "home",
  leads: "leads",
  leadDetail: "leads",
  convertLeadToClient: "leads",
  servicesList: "services",
  serviceAdd: "services",
  serviceDetail: "services",
  clientsList: "clients",
  clientAdd: "clients",
  clientDetail: "clients",
  clientGroupsList: "clientGroups",
  clientGroupDetail: "clientGroups",
  task: "task",
  taskDetail: "task",
  dscList: "dsc",
  dscDetail: "dsc",
  secretarial: "secretarial",
  licenseList: "license",
  licenseDetail: "license",
  passwordsList: "passwords",
  passwordDetail: "passwords",
  documents: "documents",
  invoices: "invoices",
  invoiceAdd: "invoices",
  invoiceDoc: "invoices",
  team: "team",
  teamDetail: "team",
  compliance: "compliance",
  reports: "reports",
  salesAnalyticsDashboard: "reports",
  salesReport: "reports",
  tasksReport: "reports",
  dscRegisterReport: "reports",
  licensesReport: "reports",
  attendanceReport: "reports",
  timesheetReport: "reports",
  employeeStipendReport: "reports",
  profitabilityReport: "reports",
  settings: "settings",
  settingsDetail: "settings",
  actionCenter: "actionCenter",
  visitors: "visitors",
  email: "email",
  chat: "chat",
  whatsapp: "whatsapp",
  calendar: "calendar",
  todo: "todo",
  sprintPlanner: "sprintPlanner",
  activityLog: "home",
  agentCenter: "agents",
  agentModuleList: "agents",
  agentBuilder: "agents",
};

export const moduleOf = (view: ViewDescriptor): ModuleId => MODULE_OF_KIND[view.kind];

/** Where a view belongs when nobody remembers where the user came from; home has no parent. */
export function parentViewOf(view: ViewDescriptor): ViewDescriptor | undefined {
  switch (view.kind) {
    case "home":
      return undefined;
    case "convertLeadToClient":
      return { kind: "leadDetail", leadId: view.leadId };
    case "invoiceAdd":
      return { kind: "invoices", initialTab: view.documentType ?? "invoice" };
    case "agentBuilder":
      return { kind: "agentModuleList", module: view.module };
    default: {
      const landing = MODULE_DEFAULT_VIEW[moduleOf(view)];
      return landing.kind === view.kind ? { kind: "home" } : landing;
    }
  }
}

/**
 * The id of the navigation entry that holds a view. What isn't in it makes no second entry: a client opened on
 * another of its tabs is still the same client.
 */
export function tabIdFor(view: ViewDescriptor): string {
  switch (view.kind) {
    case "leadDetail":
    case "convertLeadToClient":
      return `${view.kind}:${view.leadId}`;
    case "serviceAdd":
      return `${view.kind}:${view.serviceId ?? "new"}`;
    case "serviceDetail":
      return `${view.kind}:${view.serviceId}`;
    case "clientAdd":
      return `${view.kind}:${view.clientId ?? "new"}`;
    case "clientDetail":
      return `${view.kind}:${view.clientId}`;
    case "clientGroupDetail":
      return `${view.kind}:${view.groupId}`;
    case "taskDetail":
      return `${view.kind}:${view.taskId}`;
    case "dscDetail":
      return `${view.kind}:${view.dscId}`;
    case "licenseDetail":
      return `${view.kind}:${view.licenseId}`;
    case "passwordDetail":
      return `${view.kind}:${view.passwordId}`;
    case "invoiceAdd":
      return `${view.kind}:${view.documentType ?? "invoice"}:${view.editingId ?? view.initialTaskId ?? "new"}`;
    case "invoiceDoc":
      return `${view.kind}:${view.invoiceId}`;
    case "teamDetail":
      return `${view.kind}:${view.employeeId}`;
    case "salesReport":
      return `${view.kind}:${view.reportId}`;
    case "tasksReport":
      return `${view.kind}:${view.groupBy}`;
    case "dscRegisterReport":
    case "licensesReport":
      return `${view.kind}:${view.filter}`;
    case "settingsDetail":
      return `${view.kind}:${view.page}`;
    case "agentModuleList":
      return `${view.kind}:${view.module}`;
    case "agentBuilder":
      return `${view.kind}:${view.module}:${view.ruleId ?? "new"}`;
    default:
      return view.kind;
  }
}

/** One open place of the workspace. */
export interface ShellTab {
  id: string;
  title: string;
  icon: LucideIcon;
  view: ViewDescriptor;
  closable: boolean;
  /** The entry from which this one was opened, or last brought forward. */
  openerId?: string;
}

/** Always open, and always the first. */
export const HOME_TAB: ShellTab = {
  id: "home",
  title: MODULE_META.home.label,
  icon: MODULE_META.home.icon,
  view: { kind: "home" },
  closable: false,
};

/** Where Back leads: an open entry, or a view to open when no entry holds the place. */
export type BackTarget = { title: string; tabId: string } | { title: string; view: ViewDescriptor };

export function backTargetOf(tabs: readonly ShellTab[], tab: ShellTab): BackTarget {
  const parent = parentViewOf(tab.view) ?? HOME_TAB.view;
  const open = tabs.find(({ id }) => id === tab.openerId) ?? tabs.find(({ id }) => id === tabIdFor(parent));
  return open
    ? { title: open.title, tabId: open.id }
    : { title: MODULE_META[moduleOf(parent)].label, view: parent };
}
