import { ReportScreen } from "@/ui/modules/reports/ReportScreen";
import { TASK_REPORTS, type TaskReportId } from "./taskReports";

/** Lists all tasks, or counts them by client, user or service. */
export const TasksReportView = ({ groupBy }: { groupBy: TaskReportId }) => (
  <ReportScreen report={TASK_REPORTS[groupBy].useReport()} />
);
