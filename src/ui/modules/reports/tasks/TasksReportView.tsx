import { ReportScreen } from "@/ui/modules/reports/ReportScreen";
import { TASK_REPORTS, type TaskReportId } from "./taskReports";

/** The firm's tasks, one by one or counted by whose they are. */
export const TasksReportView = ({ groupBy }: { groupBy: TaskReportId }) => (
  <ReportScreen report={TASK_REPORTS[groupBy].useReport()} />
);
