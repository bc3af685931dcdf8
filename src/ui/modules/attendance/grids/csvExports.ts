import type { AttendanceRosterRow } from "@/contract/attendance";
import { WORK_LOCATION_LABEL } from "@/rules/attendance/dayWords";
import { attendanceDay } from "@/rules/attendance/punches";
import { nameOf } from "@/rules/attendance/roster";
import { formatClockTime } from "@/ui/kit/dates";
import { exportCsv, toQuotedCsv } from "@/ui/records/exports";
import { ATTENDANCE_STATUS_LABEL, totalHoursLabel } from "./dayStatus";

/** Saves the day's attendance as its table shows it. */
export const exportDay = (date: string, rows: readonly AttendanceRosterRow[]): Promise<boolean> =>
  exportCsv(
    toQuotedCsv([
      ["Team Member", "Status", "Clock In", "Clock Out", "Total Hours", "Work Location"],
      ...rows.map((row) => [
        nameOf(row),
        ATTENDANCE_STATUS_LABEL[row.status],
        formatClockTime(row.clockIn),
        formatClockTime(row.clockOut),
        totalHoursLabel(row.clockIn, row.clockOut),
        WORK_LOCATION_LABEL[row.clockInGeo?.workLocation ?? "unknown"],
      ]),
    ]),
    `Today_Attendance_${date}.csv`,
  );

interface RosterMember {
  firstName: string;
  lastName: string;
  role: string;
  department: string | null;
  designation: string | null;
  email: string | null;
  mobile: string | null;
  /** As the table calls it. */
  status: string;
}

export const exportRoster = (members: readonly RosterMember[]): Promise<boolean> =>
  exportCsv(
    toQuotedCsv([
      ["First Name", "Last Name", "Role", "Department", "Designation", "Email", "Phone", "Status"],
      ...members.map((member) => [
        member.firstName,
        member.lastName,
        member.role,
        member.department ?? "",
        member.designation ?? "",
        member.email ?? "",
        member.mobile ?? "",
        member.status,
      ]),
    ]),
    `team-roster-${attendanceDay(Date.now())}.csv`,
  );
