import { ReportScreen } from "@/ui/modules/reports/ReportScreen";
import { DSC_REPORTS } from "./registerReports";

/** The clients' digital signatures, by how they stand or where they are. */
export const DscRegisterReportView = ({ filter }: { filter: keyof typeof DSC_REPORTS }) => (
  <ReportScreen report={DSC_REPORTS[filter].useReport()} />
);
