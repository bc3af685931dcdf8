import { X } from "lucide-react";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";
import { DailyAttendance } from "@/ui/modules/attendance/team/DailyAttendance";
import { MonthlyAttendance } from "@/ui/modules/attendance/team/MonthlyAttendance";
import { WeeklyAttendance } from "@/ui/modules/attendance/team/WeeklyAttendance";
import { RegularizationRequests } from "@/ui/modules/requests/team/RegularizationRequests";
import { useTabState } from "@/ui/navigation/useTabState";
import { QueryState } from "@/ui/records/QueryState";
import type { Roster } from "./useRoster";

const ATTENDANCE_SUB_TABS = [
  { id: "today", label: "Today's Attendance" },
  { id: "weekly", label: "Weekly Attendance" },
  { id: "monthly", label: "Monthly Attendance" },
  { id: "regularization", label: "Regularization" },
];

interface AttendanceTabProps {
  roster: Roster;
  date: string;
  onDateChange: (date: string) => void;
}

/** The staff's attendance on a day, and in its week and month. All of these views share the selected date. */
export function AttendanceTab({
  roster: { query, search, setSearch },
  date,
  onDateChange,
}: AttendanceTabProps) {
  const [tab, setTab] = useTabState("attendanceSubTab", "today");
  const Grid = { weekly: WeeklyAttendance, monthly: MonthlyAttendance }[tab];
  return (
    <>
      <div className="flex shrink-0 flex-wrap items-center gap-2">
        <SegmentedTabs
          variant="pill"
          aria-label="Attendance"
          items={ATTENDANCE_SUB_TABS}
          value={tab}
          onValueChange={setTab}
        />
        {Grid && search.trim() && (
          <Button size="sm" variant="tinted" title="Show all staff" onClick={() => setSearch("")}>
            Only “{search.trim()}”
            <Icon icon={X} size={13} />
          </Button>
        )}
      </div>
      {tab === "today" && <DailyAttendance date={date} onDateChange={onDateChange} />}
      {Grid && (
        <QueryState query={query} noun="team">
          <Grid members={query.data ?? []} date={date} onDateChange={onDateChange} />
        </QueryState>
      )}
      {tab === "regularization" && <RegularizationRequests />}
    </>
  );
}
