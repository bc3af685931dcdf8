import { attendanceDay } from "@/rules/attendance/punches";
import { useAttendanceList } from "@/ui/data/attendance";
import { usePermissions } from "@/ui/data/authStore";
import { shiftDate } from "@/ui/kit/dates";
import { useClockValue } from "@/ui/kit/useClockValue";
import { NoticeBoard } from "@/ui/modules/notices/NoticeBoard";
import { UpcomingLeave } from "@/ui/modules/requests/UpcomingLeave";
import { AttendanceFigures } from "./AttendanceFigures";
import { AttendanceRoster } from "./AttendanceRoster";
import { MyAttendance } from "./MyAttendance";
import { UpcomingHolidays } from "./UpcomingHolidays";

/** The "Attendance" tab of the home screen: the user's own punches, and those of all staff members. */
export function AttendanceDashboard() {
  const today = useClockValue(attendanceDay);
  return (
    <div className="divide-y divide-faint">
      <div className="grid grid-cols-[1fr_400px] narrow:grid-cols-[1fr_320px] enlarged:grid-cols-1">
        <MyAttendance />
        <NoticeBoard />
      </div>
      {usePermissions().can("attendanceLeave", "export") && <TodaysAttendanceFigures today={today} />}
      <AttendanceRoster today={today} />
      {/* The leave list is at least 716 px wide, so that its last column with the approval buttons is visible. */}
      <div className="grid grid-cols-[minmax(0,1fr)_minmax(716px,1fr)] max-[1199px]:grid-cols-1">
        <UpcomingHolidays today={today} />
        <UpcomingLeave today={today} />
      </div>
    </div>
  );
}

/** Loads its data itself, so that nothing is loaded for users who may not see it. */
function TodaysAttendanceFigures({ today }: { today: string }) {
  const yesterday = shiftDate(today, -1);
  return (
    <AttendanceFigures
      today={useAttendanceList({ from: today, to: today }).data}
      yesterday={useAttendanceList({ from: yesterday, to: yesterday }).data}
    />
  );
}
