import { ReportScreen } from "@/ui/modules/reports/ReportScreen";
import { DSC_REPORTS } from "./registerReports";

/** Lists the clients' digital signature certificates (DSCs) with a certain status or location. */
export const DscRegisterReportView = ({ filter }: { filter: keyof typeof DSC_REPORTS }) => (
  <ReportScreen report={DSC_REPORTS[filter].useReport()} />
);
