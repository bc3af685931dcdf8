import type { ComponentType } from "react";
import type { ViewDescriptor, ViewKind } from "@/ui/navigation/views";
import { lazyScreen } from "@/ui/shell/lazyScreen";

type UnfinishedViewKind = "documents" | "visitors";

/** The screen for each kind of view. Its props are the view's parameters. */
export const SCREENS: {
  [K in Exclude<ViewKind, UnfinishedViewKind>]: ComponentType<Extract<ViewDescriptor, { kind: K }>>;
} = {
  home: lazyScreen(async () => (await import("@/ui/modules/home/HomeView")).HomeView),
  clientsList: lazyScreen(
    async () => (await import("@/ui/modules/clients/list/ClientsListView")).ClientsListView,
  ),
  clientAdd: lazyScreen(async () => (await import("@/ui/modules/clients/form/ClientAddView")).ClientAddView),
  clientDetail: lazyScreen(
    async () => (await import("@/ui/modules/clients/page/ClientDetailView")).ClientDetailView,
  ),
  clientGroupsList: lazyScreen(
    async () => (await import("@/ui/modules/clientGroups/list/ClientGroupsListView")).ClientGroupsListView,
  ),
  clientGroupDetail: lazyScreen(
    async () => (await import("@/ui/modules/clientGroups/page/ClientGroupDetailView")).ClientGroupDetailView,
  ),
  leads: lazyScreen(async () => (await import("@/ui/modules/leads/list/LeadsListView")).LeadsListView),
  leadDetail: lazyScreen(async () => (await import("@/ui/modules/leads/page/LeadDetailView")).LeadDetailView),
  convertLeadToClient: lazyScreen(
    async () => (await import("@/ui/modules/leads/convert/ConvertToClientView")).ConvertToClientView,
  ),
  servicesList: lazyScreen(
    async () => (await import("@/ui/modules/services/list/ServicesListView")).ServicesListView,
  ),
  serviceAdd: lazyScreen(
    async () => (await import("@/ui/modules/services/form/ServiceAddView")).ServiceAddView,
  ),
  serviceDetail: lazyScreen(
    async () => (await import("@/ui/modules/services/page/ServiceDetailView")).ServiceDetailView,
  ),
  task: lazyScreen(async () => (await import("@/ui/modules/tasks/overview/TaskModuleView")).TaskModuleView),
  taskDetail: lazyScreen(async () => (await import("@/ui/modules/tasks/page/TaskDetailView")).TaskDetailView),
  invoices: lazyScreen(
    async () => (await import("@/ui/modules/invoices/list/InvoiceListView")).InvoiceListView,
  ),
  invoiceAdd: lazyScreen(
    async () => (await import("@/ui/modules/invoices/edit/InvoiceAddView")).InvoiceAddView,
  ),
  compliance: lazyScreen(
    async () => (await import("@/ui/modules/compliance/ComplianceModuleView")).ComplianceModuleView,
  ),
  calendar: lazyScreen(async () => (await import("@/ui/modules/calendar/CalendarView")).CalendarView),
  sprintPlanner: lazyScreen(
    async () => (await import("@/ui/modules/sprintPlanner/SprintPlannerView")).SprintPlannerView,
  ),
  invoiceDoc: lazyScreen(
    async () => (await import("@/ui/modules/invoices/page/InvoiceDocView")).InvoiceDocView,
  ),
  todo: lazyScreen(async () => (await import("@/ui/modules/todos/TodoModuleView")).TodoModuleView),
  actionCenter: lazyScreen(
    async () => (await import("@/ui/modules/actionCenter/ActionCenterView")).ActionCenterView,
  ),
  settings: lazyScreen(
    async () => (await import("@/ui/modules/settings/SettingsLandingView")).SettingsLandingView,
  ),
  settingsDetail: lazyScreen(
    async () => (await import("@/ui/modules/settings/SettingsDetailView")).SettingsDetailView,
  ),
  team: lazyScreen(async () => (await import("@/ui/modules/team/list/TeamListView")).TeamListView),
  teamDetail: lazyScreen(
    async () => (await import("@/ui/modules/team/employee/EmployeeDetailView")).EmployeeDetailView,
  ),
  secretarial: lazyScreen(
    async () => (await import("@/ui/modules/secretarial/company/SecretarialView")).SecretarialView,
  ),
  passwordsList: lazyScreen(
    async () => (await import("@/ui/modules/passwords/list/PasswordsListView")).PasswordsListView,
  ),
  passwordDetail: lazyScreen(
    async () => (await import("@/ui/modules/passwords/page/PasswordDetailView")).PasswordDetailView,
  ),
  dscList: lazyScreen(async () => (await import("@/ui/modules/dsc/list/DscListView")).DscListView),
  dscDetail: lazyScreen(async () => (await import("@/ui/modules/dsc/page/DscDetailView")).DscDetailView),
  licenseList: lazyScreen(
    async () => (await import("@/ui/modules/licenses/list/LicenseListView")).LicenseListView,
  ),
  licenseDetail: lazyScreen(
    async () => (await import("@/ui/modules/licenses/page/LicenseDetailView")).LicenseDetailView,
  ),
  chat: lazyScreen(async () => (await import("@/ui/modules/chat/ChatModuleView")).ChatModuleView),
  email: lazyScreen(async () => (await import("@/ui/modules/email/EmailModuleView")).EmailModuleView),
  whatsapp: lazyScreen(async () => (await import("@/ui/modules/whatsapp/WhatsAppView")).WhatsAppView),
  reports: lazyScreen(async () => (await import("@/ui/modules/reports/ReportsView")).ReportsView),
  salesAnalyticsDashboard: lazyScreen(
    async () =>
      (await import("@/ui/modules/reports/sales/SalesAnalyticsDashboardView")).SalesAnalyticsDashboardView,
  ),
  salesReport: lazyScreen(
    async () => (await import("@/ui/modules/reports/sales/SalesReportView")).SalesReportView,
  ),
  tasksReport: lazyScreen(
    async () => (await import("@/ui/modules/reports/tasks/TasksReportView")).TasksReportView,
  ),
  dscRegisterReport: lazyScreen(
    async () => (await import("@/ui/modules/reports/registers/DscRegisterReportView")).DscRegisterReportView,
  ),
  licensesReport: lazyScreen(
    async () => (await import("@/ui/modules/reports/registers/LicensesReportView")).LicensesReportView,
  ),
  attendanceReport: lazyScreen(
    async () => (await import("@/ui/modules/reports/team/DateRangeReportViews")).AttendanceReportView,
  ),
  timesheetReport: lazyScreen(
    async () => (await import("@/ui/modules/reports/team/DateRangeReportViews")).TimesheetReportView,
  ),
  profitabilityReport: lazyScreen(
    async () => (await import("@/ui/modules/reports/team/DateRangeReportViews")).ProfitabilityReportView,
  ),
  employeeStipendReport: lazyScreen(
    async () =>
      (await import("@/ui/modules/reports/team/EmployeeStipendReportView")).EmployeeStipendReportView,
  ),
  activityLog: lazyScreen(
    async () => (await import("@/ui/modules/reports/activity/ActivityLogView")).ActivityLogView,
  ),
  agentCenter: lazyScreen(
    async () => (await import("@/ui/modules/agents/list/AgentCenterView")).AgentCenterView,
  ),
  agentModuleList: lazyScreen(
    async () => (await import("@/ui/modules/agents/list/AgentModuleListView")).AgentModuleListView,
  ),
  agentBuilder: lazyScreen(
    async () => (await import("@/ui/modules/agents/builder/AgentBuilderView")).AgentBuilderView,
  ),
};
