import type { SalesFilter } from "@/ui/data/salesAnalytics";
import { SectionCard } from "@/ui/kit/SectionCard";
import { ExportCsvButton } from "@/ui/modules/reports/ExportCsvButton";
import { ReportScreen } from "@/ui/modules/reports/ReportScreen";
import type { SalesReportId } from "@/ui/navigation/views";
import { SalesPartPicker, useSalesPart } from "./SalesPartPicker";
import { SALES_REPORTS } from "./salesReports";

/** A report over the firm's invoices and receipts, as a screen of its own. */
export function SalesReportView({ reportId }: { reportId: SalesReportId }) {
  const [part, setPart] = useSalesPart();
  return (
    <ReportScreen report={SALES_REPORTS[reportId].useReport(part)}>
      <SalesPartPicker part={part} onChange={setPart} />
    </ReportScreen>
  );
}

/** The same within another screen, which says what it is about. It needs the report as its key. */
export function SalesReportSection({ reportId, part }: { reportId: SalesReportId; part: SalesFilter }) {
  const { title, content, file, isLoaded } = SALES_REPORTS[reportId].useReport(part);
  return (
    <SectionCard
      title={title}
      // In a low window there is no room for totals below the rows: there the screen scrolls to them.
      className="min-h-0 flex-1 has-[>p]:min-h-84"
      actions={<ExportCsvButton file={file} size="sm" disabled={!isLoaded} />}
    >
      {content}
    </SectionCard>
  );
}
