import { attendanceDay } from "@/rules/attendance/punches";
import { ModuleTabs } from "@/ui/kit/ModuleTabs";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { useClockValue } from "@/ui/kit/useClockValue";
import { LeaveTab } from "@/ui/modules/requests/team/LeaveTab";
import { ReimbursementTab } from "@/ui/modules/requests/team/ReimbursementTab";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { useTabState } from "@/ui/navigation/useTabState";
import { AttendanceTab } from "./AttendanceTab";
import { RosterTab } from "./RosterTab";
import { useRoster } from "./useRoster";

const TOP_TABS = [
  { id: "team", label: "Team" },
  { id: "attendance", label: "Attendance" },
  { id: "leave", label: "Leave" },
  { id: "reimbursement", label: "Reimbursement" },
];

/** The staff members, their attendance, and their requests. */
export function TeamListView() {
  const [tab, setTab] = useTabState("tab", "team");
  const roster = useRoster();
  const [date, setDate] = useStateWithDefault(useClockValue(attendanceDay));
  return (
    <>
      <ModuleTabs aria-label="Team" items={TOP_TABS} value={tab} onValueChange={setTab} />
      <ScreenBody key={tab}>
        {tab === "team" && <RosterTab roster={roster} />}
        {tab === "attendance" && <AttendanceTab roster={roster} date={date} onDateChange={setDate} />}
        {tab === "leave" && <LeaveTab />}
        {tab === "reimbursement" && <ReimbursementTab />}
      </ScreenBody>
    </>
  );
}
