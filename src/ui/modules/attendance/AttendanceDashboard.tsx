import { attendanceDay } from "@/rules/attendance/punches";
import { useAttendanceList } from "@/ui/data/attendance";
import { usePermissions } from "@/ui/data/authStore";
import { shiftDate } from "@/ui/kit/dates";
import { useClockValue } from "@/ui/kit/useClockValue";
import { NoticeBoard } from "@/ui/modules/notices/NoticeBoard";
import { UpcomingLeave } from "@/ui/modules/requests/UpcomingLeave";
import { DayFigures } from "./DayFigures";
import { DayRoster } from "./DayRoster";
import { MyAttendance } from "./MyAttendance";
import { UpcomingHolidays } from "./UpcomingHolidays";

/** The firm's day: who is here, who is away, and the user's own punches. */
export function AttendanceDashboard() {
  const today = useClockValue(attendanceDay);
  return (
    <div className="divide-y divide-faint">
      <div className="grid grid-cols-[1fr_400px] narrow:grid-cols-[1fr_320px] enlarged:grid-cols-1">
        <MyAttendance />
        <NoticeBoard />
      </div>
      {usePermissions().can("attendanceLeave", "export") && <FirmFigures today={today} />}
      <DayRoster today={today} />
      {/* Who may decide on leave needs its last column in sight. */}
      <div className="grid grid-cols-[minmax(0,1fr)_minmax(716px,1fr)] max-[1199px]:grid-cols-1">
        <UpcomingHolidays today={today} />
        <UpcomingLeave today={today} />
      </div>
    </div>
  );
}

function FirmFigures({ today }: { today: string }) {
  const yesterday = shiftDate(today, -1);
  return (
    <DayFigures
      today={useAttendanceList({ from: today, to: today }).data}
      yesterday={useAttendanceList({ from: yesterday, to: yesterday }).data}
    />
  );
}
