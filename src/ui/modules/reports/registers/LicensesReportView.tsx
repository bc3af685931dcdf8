import { ReportScreen } from "@/ui/modules/reports/ReportScreen";
import { LICENSE_REPORTS } from "./registerReports";

/** Lists the clients' business licences with a certain status. */
export const LicensesReportView = ({ filter }: { filter: keyof typeof LICENSE_REPORTS }) => (
  <ReportScreen report={LICENSE_REPORTS[filter].useReport()} />
);
