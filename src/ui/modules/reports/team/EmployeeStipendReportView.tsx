import { ReportScreen } from "@/ui/modules/reports/ReportScreen";
import { STIPEND_REPORT } from "./teamReports";

export const EmployeeStipendReportView = () => <ReportScreen report={STIPEND_REPORT.useReport()} />;
