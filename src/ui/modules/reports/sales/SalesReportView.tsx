import type { SalesFilter } from "@/ui/data/salesAnalytics";
import { SectionCard } from "@/ui/kit/SectionCard";
import { ExportCsvButton } from "@/ui/modules/reports/ExportCsvButton";
import { ReportScreen } from "@/ui/modules/reports/ReportScreen";
import type { SalesReportId } from "@/ui/navigation/views";
import { SalesFilterFields, useSalesFilter } from "./SalesFilterFields";
import { SALES_REPORTS } from "./salesReports";

/** Shows a report about invoices or receipts on its own screen. */
export function SalesReportView({ reportId }: { reportId: SalesReportId }) {
  const [salesFilter, setSalesFilter] = useSalesFilter();
  return (
    <ReportScreen report={SALES_REPORTS[reportId].useReport(salesFilter)}>
      <SalesFilterFields salesFilter={salesFilter} onChange={setSalesFilter} />
    </ReportScreen>
  );
}

/** Shows a report inside another screen. Needs a `key` for each report, because every report calls other hooks. */
export function SalesReportSection({
  reportId,
  salesFilter,
}: {
  reportId: SalesReportId;
  salesFilter: SalesFilter;
}) {
  const { title, content, file, isLoaded } = SALES_REPORTS[reportId].useReport(salesFilter);
  return (
    <SectionCard
      title={title}
      // The totals below the rows don't fit into a low window. With this minimum height, the user can scroll to them.
      className="min-h-0 flex-1 has-[>p]:min-h-84"
      actions={<ExportCsvButton file={file} size="sm" disabled={!isLoaded} />}
    >
      {content}
    </SectionCard>
  );
}
