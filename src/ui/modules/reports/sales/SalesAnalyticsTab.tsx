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
import { SalesFigures } from "./SalesFigures";
import { SalesPartPicker, useSalesPart } from "./SalesPartPicker";
import { SalesReportSection } from "./SalesReportView";

interface NavItem {
  label: string;
  description: string;
  icon: LucideIcon;
  /** None where there is none yet. */
  shows?: SalesReportId | "dashboard";
}

const NAV_ITEMS: NavItem[] = [
  {
    label: "Analytics Dashboard",
    description: "MoM charts, collection trends, service & client breakdown",
    icon: ChartColumn,
    shows: "dashboard",
  },
  {
    label: "Master Sales Report",
    description: "All invoices for the period",
    icon: FileSpreadsheet,
    shows: "masterSales",
  },
  {
    label: "Payment Receipts",
    description: "List of all payment receipts with method and reference",
    icon: HandCoins,
    shows: "paymentReceived",
  },
  {
    label: "Receivable / Pending",
    description: "All pending and partially paid invoices with aging",
    icon: Clock,
    shows: "receivable",
  },
  {
    label: "Proforma Invoice Report",
    description: "List of proforma invoices",
    icon: FileText,
    shows: "proformaInvoiceReport",
  },
  {
    label: "Employee Reimbursement Claims",
    description: "Employee expense-claim approval workflow",
    icon: Receipt,
  },
  { label: "Sales by Client", description: "Revenue grouped by client", icon: Users, shows: "salesByClient" },
  {
    label: "Revenue by User",
    description: "Revenue grouped by assignee / team member",
    icon: User,
    shows: "revenueByUser",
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
    shows: "invoiceConsolidate",
  },
  {
    label: "GST Report",
    description: "Taxable amount, SGST/CGST by rate",
    icon: ChartPie,
    shows: "gstReport",
  },
];

/** The firm's sales, report by report, within the invoices module. */
export function SalesAnalyticsTab() {
  const [active, setActive] = useState(NAV_ITEMS[0]);
  const [part, setPart] = useSalesPart();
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
            aria-current={item === active || undefined}
            onClick={() => setActive(item)}
            className={cn(
              "flex w-full items-start gap-2.5 rounded-control px-2 py-2 text-left",
              item === active ? "bg-brand-tint" : "hover:bg-tint",
            )}
          >
            <IconTile icon={item.icon} hue={HUE_CYCLE[index % HUE_CYCLE.length]} size={30} />
            <span className="min-w-0">
              <span
                className={cn(
                  "block font-semibold text-control",
                  item === active ? "text-brand" : "text-primary",
                )}
              >
                {item.label}
              </span>
              <span className="block text-subtle text-tiny">{item.description}</span>
            </span>
          </button>
        ))}
      </nav>
      <Report key={active.label} item={active} part={part} onPartChange={setPart} />
    </div>
  );
}

function Dashboard() {
  const [part, setPart] = useSalesPart();
  return (
    <Pane>
      <SalesPartPicker part={part} onChange={setPart} />
      <SalesFigures part={part} />
    </Pane>
  );
}

const Pane = ({ children }: { children: ReactNode }) => (
  <div className="flex min-h-0 min-w-0 flex-1 flex-col gap-3 overflow-y-auto">{children}</div>
);

interface ReportProps {
  item: NavItem;
  part: SalesFilter;
  onPartChange: (part: SalesFilter) => void;
}

function Report({ item: { label, description, icon, shows }, part, onPartChange }: ReportProps) {
  if (shows === "dashboard") return <Dashboard />;
  return (
    <Pane>
      <div className="flex shrink-0 flex-wrap items-center gap-2">
        <div>
          <h2 className="font-bold text-primary text-title">{label}</h2>
          <p className="text-subtle">{description}</p>
        </div>
        {shows && <SalesPartPicker part={part} onChange={onPartChange} />}
      </div>
      {shows ? (
        <SalesReportSection reportId={shows} part={part} />
      ) : (
        <div className="rounded-card border border-subtle border-dashed">
          <EmptyState
            icon={icon}
            title="Coming soon"
            description={`${label} isn't built yet — flagging it here rather than showing fake data.`}
          />
        </div>
      )}
    </Pane>
  );
}
