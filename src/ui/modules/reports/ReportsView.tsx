import { BookOpen, Calendar, ChartLine, FileText, ListChecks, type LucideIcon } from "lucide-react";
import { cn } from "@/ui/kit/cn";
import { HUE_CYCLE, HUES, type HueName } from "@/ui/kit/hues";
import { Icon } from "@/ui/kit/Icon";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { useShellStore } from "@/ui/navigation/shellStore";
import type { SalesReportId, ViewDescriptor } from "@/ui/navigation/views";

interface ReportGroupData {
  label: string;
  icon: LucideIcon;
  /** The view that each report opens, by the report's name. Undefined for reports that are coming soon. */
  reports: Record<string, ViewDescriptor | undefined>;
}

const createSalesView = (reportId: SalesReportId): ViewDescriptor => ({ kind: "salesReport", reportId });

const REPORT_GROUPS: ReportGroupData[] = [
  {
    label: "Team",
    icon: Calendar,
    reports: {
      Attendance: { kind: "attendanceReport" },
      Timesheet: { kind: "timesheetReport" },
      Performance: undefined,
      "Employee Stipend": { kind: "employeeStipendReport" },
    },
  },
  {
    label: "Tasks",
    icon: ListChecks,
    reports: {
      Client: { kind: "tasksReport", groupBy: "client" },
      User: { kind: "tasksReport", groupBy: "user" },
      Services: { kind: "tasksReport", groupBy: "service" },
      "Task Billing": { kind: "tasksReport", groupBy: "billing" },
      "Task Report": { kind: "tasksReport", groupBy: "none" },
    },
  },
  {
    label: "Sales",
    icon: ChartLine,
    reports: {
      "Analytics Dashboard": { kind: "salesAnalyticsDashboard" },
      "Master Sales": createSalesView("masterSales"),
      "Sales By Client": createSalesView("salesByClient"),
      "Payment Received": createSalesView("paymentReceived"),
      Receivable: createSalesView("receivable"),
      "Revenue By User": createSalesView("revenueByUser"),
      Proposal: createSalesView("proposal"),
      "Proforma Invoice Report": createSalesView("proformaInvoiceReport"),
      "GST Report": createSalesView("gstReport"),
      "Invoice Consolidate": createSalesView("invoiceConsolidate"),
    },
  },
  {
    label: "DSC Register",
    icon: ListChecks,
    reports: {
      Active: { kind: "dscRegisterReport", filter: "active" },
      Expired: { kind: "dscRegisterReport", filter: "expired" },
      "Location - At Office": { kind: "dscRegisterReport", filter: "office" },
      "Location - With client": { kind: "dscRegisterReport", filter: "client" },
    },
  },
  {
    label: "Licenses",
    icon: FileText,
    reports: {
      Active: { kind: "licensesReport", filter: "active" },
      Expired: { kind: "licensesReport", filter: "expired" },
    },
  },
  {
    label: "Others",
    icon: BookOpen,
    reports: {
      "ADT 1 Report": undefined,
      "Profitability Report": { kind: "profitabilityReport" },
      "SLA Retainer Fee Report": undefined,
    },
  },
];

function openReport(group: string, report: string, view?: ViewDescriptor) {
  if (view) return useShellStore.getState().openView(view, report);
  useToastStore
    .getState()
    .push({ title: `${group}: ${report}`, body: "This report is coming soon.", tone: "info" });
}

/** An overview from which the user opens the reports. */
export const ReportsView = () => (
  <ScreenBody>
    <div className="grid shrink-0 grid-cols-3 gap-4 narrow:grid-cols-[1fr_1fr_1.7fr] narrow:gap-3">
      {REPORT_GROUPS.map((group, index) => (
        <ReportGroup key={group.label} {...group} hue={HUE_CYCLE[index % HUE_CYCLE.length]} />
      ))}
    </div>
  </ScreenBody>
);

function ReportGroup({ label, icon, reports, hue }: ReportGroupData & { hue: HueName }) {
  const entries = Object.entries(reports);
  return (
    <section className="rounded-card border border-faint bg-card px-4 pt-4 pb-3 shadow-card narrow:p-3">
      <h2 className="mb-2 flex items-center gap-3 font-bold text-[15px] text-primary tracking-[-0.01em]">
        <span className={cn("grid size-11 place-items-center rounded-full narrow:size-9", HUES[hue].soft)}>
          <Icon icon={icon} size={20} />
        </span>
        {label}
      </h2>
      {/* Two columns for more than five reports, so that neighbouring cards have about the same height. */}
      <ol className={cn(entries.length > 5 && "columns-2 gap-0")}>
        {entries.map(([report, view], index) => (
          <li key={report}>
            <button
              type="button"
              onClick={() => openReport(label, report, view)}
              className="flex h-11 w-full items-center whitespace-nowrap rounded-control pr-3 text-left text-heading text-primary hover:bg-tint hover:underline narrow:h-8 narrow:pr-0 narrow:text-base"
            >
              <span
                className={cn(
                  "mr-6 w-8 shrink-0 text-right font-medium font-mono text-control narrow:mr-3 narrow:w-6",
                  HUES[hue].text,
                )}
              >
                {index + 1}.
              </span>
              {report}
            </button>
          </li>
        ))}
      </ol>
    </section>
  );
}
