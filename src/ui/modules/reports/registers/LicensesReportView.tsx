import { ReportScreen } from "@/ui/modules/reports/ReportScreen";
import { LICENSE_REPORTS } from "./registerReports";

/** The clients' business licences, by how they stand. */
export const LicensesReportView = ({ filter }: { filter: keyof typeof LICENSE_REPORTS }) => (
  <ReportScreen report={LICENSE_REPORTS[filter].useReport()} />
);
