import type { LucideIcon } from "lucide-react";
import type { AgentModule } from "@/contract/constants/agents";
import type { InvoiceDocumentType } from "@/contract/constants/invoices";
import type { ModuleId } from "@/contract/constants/permissions";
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

interface ViewDefinition {
  module: ModuleId;
  tabKey?: (parameters: never) => string;
}

/**
 * All kinds of views. The argument of `tabKey` declares a view's parameters, and its result distinguishes tabs of the
 * same kind. Parameters that aren't part of the result don't open another tab: a client has one tab, whatever its
 * `initialTab`.
 */
const VIEWS = {
  home: { module: "home" },
  /** `module` is the initial filter. Without it, the log shows all modules. */
  activityLog: { module: "home", tabKey: (_: { module?: string }) => "" },
  leads: { module: "leads" },
  leadDetail: { module: "leads", tabKey: ({ leadId }: { leadId: string }) => leadId },
  convertLeadToClient: { module: "leads", tabKey: ({ leadId }: { leadId: string }) => leadId },
  servicesList: { module: "services" },
  /** Without `serviceId`, the form adds a new service. `clientAdd` works in the same way. */
  serviceAdd: { module: "services", tabKey: ({ serviceId }: { serviceId?: string }) => serviceId ?? "new" },
  serviceDetail: { module: "services", tabKey: ({ serviceId }: { serviceId: string }) => serviceId },
  clientsList: { module: "clients" },
  clientAdd: { module: "clients", tabKey: ({ clientId }: { clientId?: string }) => clientId ?? "new" },
  clientDetail: {
    module: "clients",
    tabKey: ({ clientId }: { clientId: string; initialTab?: string }) => clientId,
  },
  clientGroupsList: { module: "clientGroups" },
  clientGroupDetail: { module: "clientGroups", tabKey: ({ groupId }: { groupId: string }) => groupId },
  task: { module: "task" },
  taskDetail: { module: "task", tabKey: ({ taskId }: { taskId: string }) => taskId },
  dscList: { module: "dsc" },
  dscDetail: { module: "dsc", tabKey: ({ dscId }: { dscId: string }) => dscId },
  secretarial: { module: "secretarial" },
  licenseList: { module: "license" },
  licenseDetail: { module: "license", tabKey: ({ licenseId }: { licenseId: string }) => licenseId },
  passwordsList: { module: "passwords" },
  passwordDetail: { module: "passwords", tabKey: ({ passwordId }: { passwordId: string }) => passwordId },
  documents: { module: "documents" },
  invoices: { module: "invoices", tabKey: (_: { initialTab?: string }) => "" },
  /** `editingId` is the document to edit, `initialTaskId` the task to bill. */
  invoiceAdd: {
    module: "invoices",
    tabKey: (parameters: {
      documentType?: InvoiceDocumentType;
      editingId?: string;
      initialClientId?: string;
      initialTaskId?: string;
    }) =>
      `${parameters.documentType ?? "invoice"}:${parameters.editingId ?? parameters.initialTaskId ?? parameters.initialClientId ?? "new"}`,
  },
  invoiceDoc: { module: "invoices", tabKey: ({ invoiceId }: { invoiceId: string }) => invoiceId },
  team: { module: "team" },
  teamDetail: { module: "team", tabKey: ({ employeeId }: { employeeId: string }) => employeeId },
  compliance: { module: "compliance" },
  reports: { module: "reports" },
  salesAnalyticsDashboard: { module: "reports" },
  salesReport: { module: "reports", tabKey: ({ reportId }: { reportId: SalesReportId }) => reportId },
  tasksReport: {
    module: "reports",
    tabKey: ({ groupBy }: { groupBy: "client" | "user" | "service" | "billing" | "none" }) => groupBy,
  },
  dscRegisterReport: {
    module: "reports",
    tabKey: ({ filter }: { filter: "active" | "expired" | "office" | "client" }) => filter,
  },
  licensesReport: { module: "reports", tabKey: ({ filter }: { filter: "active" | "expired" }) => filter },
  attendanceReport: { module: "reports" },
  timesheetReport: { module: "reports" },
  employeeStipendReport: { module: "reports" },
  profitabilityReport: { module: "reports" },
  settings: { module: "settings" },
  settingsDetail: { module: "settings", tabKey: ({ page }: { page: string }) => page },
  actionCenter: { module: "actionCenter" },
  visitors: { module: "visitors" },
  email: { module: "email" },
  chat: { module: "chat" },
  whatsapp: { module: "whatsapp" },
  calendar: { module: "calendar" },
  todo: { module: "todo" },
  sprintPlanner: { module: "sprintPlanner" },
  agentCenter: { module: "agents" },
  agentModuleList: { module: "agents", tabKey: ({ module }: { module: AgentModule }) => module },
  agentBuilder: {
    module: "agents",
    tabKey: ({ module, ruleId }: { module: AgentModule; ruleId?: string }) => `${module}:${ruleId ?? "new"}`,
  },
} satisfies Record<string, ViewDefinition>;

export type ViewKind = keyof typeof VIEWS;
type ViewParameters<K extends ViewKind> = (typeof VIEWS)[K] extends {
  tabKey: (parameters: infer P) => string;
}
  ? P
  : unknown;
/** A view with its parameters, such as `{ kind: "clientDetail", clientId }`. */
export type ViewDescriptor = { [K in ViewKind]: { kind: K } & ViewParameters<K> }[ViewKind];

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

/** The view that Back leads to if the tab's opener is closed. Undefined for Home. */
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

/** Returns the id of the tab for a view, such as "clientDetail:c1" for the client "c1". */
export function tabIdFor(view: ViewDescriptor): string {
  const { tabKey }: ViewDefinition = VIEWS[view.kind];
  return [view.kind, tabKey?.(view as never)].filter(Boolean).join(":");
}

/** A screen that the user has opened. Only the active tab's screen is rendered. The state of the others is stored. */
export interface ShellTab {
  id: string;
  title: string;
  icon: LucideIcon;
  view: ViewDescriptor;
  closable: boolean;
  /** The id of the tab from which the user opened this one, or last returned to it. */
  openerId?: string;
}

/** This tab is always open and always the first one. */
export const HOME_TAB: ShellTab = {
  id: "home",
  title: MODULE_META.home.label,
  icon: MODULE_META.home.icon,
  view: { kind: "home" },
  closable: false,
};

/** Where Back leads: to an open tab, or to a view that has no tab yet. */
export type BackTarget = { title: string; tabId: string } | { title: string; view: ViewDescriptor };

export function backTargetOf(tabs: readonly ShellTab[], tab: ShellTab): BackTarget {
  const parent = parentViewOf(tab.view) ?? HOME_TAB.view;
  const open = tabs.find(({ id }) => id === tab.openerId) ?? tabs.find(({ id }) => id === tabIdFor(parent));
  return open
    ? { title: open.title, tabId: open.id }
    : { title: MODULE_META[moduleOf(parent)].label, view: parent };
}
