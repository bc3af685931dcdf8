import {
  BadgeIndianRupee,
  ChartColumn,
  ChartPie,
  Clock,
  FileSpreadsheet,
  FileText,
  HandCoins,
  Layers,
  type LucideIcon,
  Receipt,
  TrendingUp,
  User,
  Users,
} from "lucide-react";
import { type ReactNode, useState } from "react";
import type { SalesFilter } from "@/ui/data/salesAnalytics";
import { cn } from "@/ui/kit/cn";
import { EmptyState } from "@/ui/kit/EmptyState";
import { HUE_CYCLE } from "@/ui/kit/hues";
import { IconTile } from "@/ui/kit/IconTile";
import type { SalesReportId } from "@/ui/navigation/views";
import { SalesDashboard } from "./SalesDashboard";
import { SalesFilterFields, useSalesFilter } from "./SalesFilterFields";
import { SalesReportSection } from "./SalesReportView";

interface NavItem {
  label: string;
  description: string;
  icon: LucideIcon;
  /** Undefined for reports that are coming soon. */
  reportId?: SalesReportId | "dashboard";
}

const NAV_ITEMS: NavItem[] = [
  {
    label: "Analytics Dashboard",
    description: "MoM charts, collection trends, service & client breakdown",
    icon: ChartColumn,
    reportId: "dashboard",
  },
  {
    label: "Master Sales Report",
    description: "All invoices for the period",
    icon: FileSpreadsheet,
    reportId: "masterSales",
  },
  {
    label: "Payment Receipts",
    description: "List of all payment receipts with method and reference",
    icon: HandCoins,
    reportId: "paymentReceived",
  },
  {
    label: "Receivable / Pending",
    description: "All pending and partially paid invoices with aging",
    icon: Clock,
    reportId: "receivable",
  },
  {
    label: "Proforma Invoice Report",
    description: "List of proforma invoices",
    icon: FileText,
    reportId: "proformaInvoiceReport",
  },
  {
    label: "Employee Reimbursement Claims",
    description: "Employee expense-claim approval workflow",
    icon: Receipt,
  },
  {
    label: "Sales by Client",
    description: "Revenue grouped by client",
    icon: Users,
    reportId: "salesByClient",
  },
  {
    label: "Revenue by User",
    description: "Revenue grouped by assignee / team member",
    icon: User,
    reportId: "revenueByUser",
  },
  { label: "Profitability Report", description: "Revenue, cost, and profit per task", icon: TrendingUp },
  {
    label: "SLA Retainer Fee Report",
    description: "Client-wise retainer fee coverage",
    icon: BadgeIndianRupee,
  },
  {
    label: "Invoice Consolidate",
    description: "Client-wise invoice summary",
    icon: Layers,
    reportId: "invoiceConsolidate",
  },
  {
    label: "GST Report",
    description: "Taxable amount, SGST/CGST by rate",
    icon: ChartPie,
    reportId: "gstReport",
  },
];

/** The tab of the invoices module that shows the sales reports. */
export function SalesAnalyticsTab() {
  const [activeItem, setActiveItem] = useState(NAV_ITEMS[0]);
  const [salesFilter, setSalesFilter] = useSalesFilter();
  return (
    <div className="flex min-h-0 flex-1 gap-3">
      <nav
        aria-label="Reports"
        className="w-65 shrink-0 overflow-y-auto rounded-card border border-faint bg-card p-2 shadow-card narrow:w-56"
      >
        <h2 className="px-2 py-1.5 font-bold text-heading text-primary">Reports</h2>
        {NAV_ITEMS.map((item, index) => (
          <button
            key={item.label}
            type="button"
            aria-current={item === activeItem || undefined}
            onClick={() => setActiveItem(item)}
            className={cn(
              "flex w-full items-start gap-2.5 rounded-control px-2 py-2 text-left",
              item === activeItem ? "bg-brand-tint" : "hover:bg-tint",
            )}
          >
            <IconTile icon={item.icon} hue={HUE_CYCLE[index % HUE_CYCLE.length]} size={30} />
            <span className="min-w-0">
              <span
                className={cn(
                  "block font-semibold text-control",
                  item === activeItem ? "text-brand" : "text-primary",
                )}
              >
                {item.label}
              </span>
              <span className="block text-subtle text-tiny">{item.description}</span>
            </span>
          </button>
        ))}
      </nav>
      <SelectedReport
        key={activeItem.label}
        item={activeItem}
        salesFilter={salesFilter}
        onSalesFilterChange={setSalesFilter}
      />
    </div>
  );
}

function DashboardPane() {
  const [salesFilter, setSalesFilter] = useSalesFilter();
  return (
    <ReportPane>
      <SalesFilterFields salesFilter={salesFilter} onChange={setSalesFilter} />
      <SalesDashboard salesFilter={salesFilter} />
    </ReportPane>
  );
}

const ReportPane = ({ children }: { children: ReactNode }) => (
  <div className="flex min-h-0 min-w-0 flex-1 flex-col gap-3 overflow-y-auto">{children}</div>
);

interface SelectedReportProps {
  item: NavItem;
  salesFilter: SalesFilter;
  onSalesFilterChange: (part: SalesFilter) => void;
}

function SelectedReport({
  item: { label, description, icon, reportId },
  salesFilter,
  onSalesFilterChange,
}: SelectedReportProps) {
  if (reportId === "dashboard") return <DashboardPane />;
  return (
    <ReportPane>
      <div className="flex shrink-0 flex-wrap items-center gap-2">
        <div>
          <h2 className="font-bold text-primary text-title">{label}</h2>
          <p className="text-subtle">{description}</p>
        </div>
        {reportId && <SalesFilterFields salesFilter={salesFilter} onChange={onSalesFilterChange} />}
      </div>
      {reportId ? (
        <SalesReportSection reportId={reportId} salesFilter={salesFilter} />
      ) : (
        <div className="rounded-card border border-subtle border-dashed">
          <EmptyState
            icon={icon}
            title="Coming soon"
            description={`${label} isn't built yet — flagging it here rather than showing fake data.`}
          />
        </div>
      )}
    </ReportPane>
  );
}
