import { ReportShell } from "@/ui/modules/reports/ReportShell";
import { SalesDashboard } from "./SalesDashboard";
import { SalesFilterFields, useSalesFilter } from "./SalesFilterFields";

export function SalesAnalyticsDashboardView() {
  const [salesFilter, setSalesFilter] = useSalesFilter();
  return (
    <ReportShell
      title="Sales Analytics"
      subtitle="Billing, collections and revenue for the financial year"
      hue="purple"
      actions={<SalesFilterFields salesFilter={salesFilter} onChange={setSalesFilter} />}
    >
      <SalesDashboard salesFilter={salesFilter} />
    </ReportShell>
  );
}
