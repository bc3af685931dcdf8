import type { AttendanceRosterRow } from "@/contract/attendance";
import { WORK_LOCATION_LABEL } from "@/rules/attendance/attendanceLabels";
import { getEmployeeName } from "@/rules/attendance/roster";
import { formatPunch } from "@/ui/modules/attendance/formatPunch";
import { exportCsv, toQuotedCsv } from "@/ui/records/exports";
import { ATTENDANCE_STATUS_LABEL, totalHoursLabel } from "./dayStatus";

export const exportDailyAttendance = (date: string, rows: readonly AttendanceRosterRow[]): Promise<boolean> =>
  exportCsv(
    toQuotedCsv([
      ["Team Member", "Status", "Clock In", "Clock Out", "Total Hours", "Work Location"],
      ...rows.map((row) => [
        getEmployeeName(row),
        ATTENDANCE_STATUS_LABEL[row.status],
        formatPunch(row.clockIn),
        formatPunch(row.clockOut),
        totalHoursLabel(row.clockIn, row.clockOut),
        WORK_LOCATION_LABEL[row.clockInGeo?.workLocation ?? "unknown"],
      ]),
    ]),
    `Today_Attendance_${date}.csv`,
  );
