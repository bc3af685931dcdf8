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

interface Kind {
  module: ModuleId;
  entry?: (parameters: never) => string;
}

/**
 * Every kind of screen: its module, and what tells one of its entries from another, which also says what the screen
 * needs to know. What `entry` leaves out makes no second entry: a client opened on another of its tabs is still the same
 * client.
 */
const VIEWS = {
  home: { module: "home" },
  /** `module` is the filter to start with; without it the log shows all modules. */
  activityLog: { module: "home", entry: (_: { module?: string }) => "" },
  leads: { module: "leads" },
  leadDetail: { module: "leads", entry: ({ leadId }: { leadId: string }) => leadId },
  convertLeadToClient: { module: "leads", entry: ({ leadId }: { leadId: string }) => leadId },
  servicesList: { module: "services" },
  /** Without an id a new service, with one that service's edit form; `clientAdd` likewise. */
  serviceAdd: { module: "services", entry: ({ serviceId }: { serviceId?: string }) => serviceId ?? "new" },
  serviceDetail: { module: "services", entry: ({ serviceId }: { serviceId: string }) => serviceId },
  clientsList: { module: "clients" },
  clientAdd: { module: "clients", entry: ({ clientId }: { clientId?: string }) => clientId ?? "new" },
  clientDetail: {
    module: "clients",
    entry: ({ clientId }: { clientId: string; initialTab?: string }) => clientId,
  },
  clientGroupsList: { module: "clientGroups" },
  clientGroupDetail: { module: "clientGroups", entry: ({ groupId }: { groupId: string }) => groupId },
  task: { module: "task" },
  taskDetail: { module: "task", entry: ({ taskId }: { taskId: string }) => taskId },
  dscList: { module: "dsc" },
  dscDetail: { module: "dsc", entry: ({ dscId }: { dscId: string }) => dscId },
  secretarial: { module: "secretarial" },
  licenseList: { module: "license" },
  licenseDetail: { module: "license", entry: ({ licenseId }: { licenseId: string }) => licenseId },
  passwordsList: { module: "passwords" },
  passwordDetail: { module: "passwords", entry: ({ passwordId }: { passwordId: string }) => passwordId },
  documents: { module: "documents" },
  invoices: { module: "invoices", entry: (_: { initialTab?: string }) => "" },
  /** `editingId` is the document being edited, `initialTaskId` the task being billed. */
  invoiceAdd: {
    module: "invoices",
    entry: (about: {
      documentType?: InvoiceDocumentType;
      editingId?: string;
      initialClientId?: string;
      initialTaskId?: string;
    }) =>
      `${about.documentType ?? "invoice"}:${about.editingId ?? about.initialTaskId ?? about.initialClientId ?? "new"}`,
  },
  invoiceDoc: { module: "invoices", entry: ({ invoiceId }: { invoiceId: string }) => invoiceId },
  team: { module: "team" },
  teamDetail: { module: "team", entry: ({ employeeId }: { employeeId: string }) => employeeId },
  compliance: { module: "compliance" },
  reports: { module: "reports" },
  salesAnalyticsDashboard: { module: "reports" },
  salesReport: { module: "reports", entry: ({ reportId }: { reportId: SalesReportId }) => reportId },
  tasksReport: {
    module: "reports",
    entry: ({ groupBy }: { groupBy: "client" | "user" | "service" | "billing" | "none" }) => groupBy,
  },
  dscRegisterReport: {
    module: "reports",
    entry: ({ filter }: { filter: "active" | "expired" | "office" | "client" }) => filter,
  },
  licensesReport: { module: "reports", entry: ({ filter }: { filter: "active" | "expired" }) => filter },
  attendanceReport: { module: "reports" },
  timesheetReport: { module: "reports" },
  employeeStipendReport: { module: "reports" },
  profitabilityReport: { module: "reports" },
  settings: { module: "settings" },
  settingsDetail: { module: "settings", entry: ({ page }: { page: string }) => page },
  actionCenter: { module: "actionCenter" },
  visitors: { module: "visitors" },
  email: { module: "email" },
  chat: { module: "chat" },
  whatsapp: { module: "whatsapp" },
  calendar: { module: "calendar" },
  todo: { module: "todo" },
  sprintPlanner: { module: "sprintPlanner" },
  agentCenter: { module: "agents" },
  agentModuleList: { module: "agents", entry: ({ module }: { module: AgentModule }) => module },
  agentBuilder: {
    module: "agents",
    entry: ({ module, ruleId }: { module: AgentModule; ruleId?: string }) => `${module}:${ruleId ?? "new"}`,
  },
} satisfies Record<string, Kind>;

export type ViewKind = keyof typeof VIEWS;
type ParametersOf<K extends ViewKind> = (typeof VIEWS)[K] extends { entry: (parameters: infer P) => string }
  ? P
  : unknown;
/** A place that one can go to: a kind of view and its parameters. */
export type ViewDescriptor = { [K in ViewKind]: { kind: K } & ParametersOf<K> }[ViewKind];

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

export const moduleOf = (view: ViewDescriptor): ModuleId => VIEWS[view.kind].module;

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

/** The id of the navigation entry that holds a view. */
export function tabIdFor(view: ViewDescriptor): string {
  const { entry }: Kind = VIEWS[view.kind];
  return [view.kind, entry?.(view as never)].filter(Boolean).join(":");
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
