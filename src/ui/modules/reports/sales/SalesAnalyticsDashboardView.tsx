import { ReportShell } from "@/ui/modules/reports/ReportShell";
import { SalesFigures } from "./SalesFigures";
import { SalesPartPicker, useSalesPart } from "./SalesPartPicker";

/** A financial year of billing and collections, as a screen of its own. */
export function SalesAnalyticsDashboardView() {
  const [part, setPart] = useSalesPart();
  return (
    <ReportShell
      title="Sales Analytics"
      subtitle="Billing, collections and revenue for the financial year"
      hue="purple"
      actions={<SalesPartPicker part={part} onChange={setPart} />}
    >
      <SalesFigures part={part} />
    </ReportShell>
  );
}
