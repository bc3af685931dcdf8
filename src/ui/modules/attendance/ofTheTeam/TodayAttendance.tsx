import { CalendarDays, Clock, UserCheck, UserX } from "lucide-react";
import { useMemo, useState } from "react";
import type { AttendanceGeo, AttendanceRosterRow } from "@/contract/attendance";
import type { AttendanceStatus, WorkLocation } from "@/contract/constants/attendance";
import { WORK_LOCATION_LABEL } from "@/rules/attendance/attendanceLabels";
import { getEmployeeName } from "@/rules/attendance/roster";
import { useAttendanceList } from "@/ui/data/attendance";
import { useSettingQuery } from "@/ui/data/settings";
import type { BadgeVariant } from "@/ui/kit/Badge";
import { EmptyState } from "@/ui/kit/EmptyState";
import { SearchField } from "@/ui/kit/fields/SearchField";
import { SectionCard } from "@/ui/kit/SectionCard";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { badgeColumn, codeColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import { DataTable, type TableColumn } from "@/ui/kit/tables/DataTable";
import { TwoLineCell } from "@/ui/kit/tables/TwoLineCell";
import { formatPunch } from "@/ui/modules/attendance/formatPunch";
import { QueryState } from "@/ui/records/QueryState";
import { DayField } from "./DayField";
import { ATTENDANCE_STATUS_LABEL, ATTENDANCE_STATUS_VARIANT, totalHoursLabel } from "./dayStatus";
import { ExportIconButton } from "./ExportIconButton";
import { exportDay } from "./exportDay";

const WORK_LOCATION_VARIANT: Record<WorkLocation, BadgeVariant> = {
  office: "success",
  home: "info",
  unknown: "neutral",
};
const LONGEST_ADDRESS = 28;

const address = (geo: AttendanceGeo | null) => {
  const whole = geo?.address ?? undefined;
  if (!whole) return "Unknown Location";
  const short = whole.length > LONGEST_ADDRESS ? `${whole.slice(0, LONGEST_ADDRESS)}…` : whole;
  return <span title={whole}>{short}</span>;
};
const placeOf = ({ clockInGeo }: AttendanceRosterRow): WorkLocation => clockInGeo?.workLocation ?? "unknown";

type Row = AttendanceRosterRow & { id: string };
const columnsFor = (office: string): TableColumn<Row>[] => [
  nameColumn(
    "Team Members",
    (row) => (
      <TwoLineCell initials={row.initials ?? "?"} primary={getEmployeeName(row)} avatarShape="circle" />
    ),
    { width: 220 },
  ),
  badgeColumn(
    "Status",
    ({ status }) => ATTENDANCE_STATUS_LABEL[status],
    ({ status }) => ATTENDANCE_STATUS_VARIANT[status],
    { width: 104 },
  ),
  codeColumn("Clock In", ({ clockIn }) => formatPunch(clockIn), { width: 98 }),
  codeColumn("Clock Out", ({ clockOut }) => formatPunch(clockOut), { width: 98 }),
  codeColumn("Total Hours", ({ clockIn, clockOut }) => totalHoursLabel(clockIn, clockOut), { width: 104 }),
  badgeColumn(
    "Work Location",
    (row) => WORK_LOCATION_LABEL[placeOf(row)],
    (row) => WORK_LOCATION_VARIANT[placeOf(row)],
    { width: 122 },
  ),
  { header: "In", width: 200, grows: true, cell: ({ clockInGeo }) => address(clockInGeo) },
  {
    header: "Out",
    width: 200,
    grows: true,
    cell: ({ clockOutGeo }) => (clockOutGeo ? address(clockOutGeo) : "—"),
  },
  textColumn("Office Location", () => office, { width: 200 }),
];

interface TodayAttendanceProps {
  date: string;
  onDateChange: (date: string) => void;
}

/** Who came on a day, when, and from where. */
export function TodayAttendance({ date, onDateChange }: TodayAttendanceProps) {
  const query = useAttendanceList({ from: date, to: date });
  const { data: location } = useSettingQuery("office_location");
  const office = location === undefined ? "—" : location?.address || "Not configured";
  const columns = useMemo(() => columnsFor(office), [office]);
  const [search, setSearch] = useState("");
  const wanted = search.trim().toLowerCase();
  const shown = (query.data ?? [])
    .filter(({ employeeName }) => !wanted || employeeName?.toLowerCase().includes(wanted))
    .map((row) => ({ ...row, id: row.userId }));
  const count = (...statuses: AttendanceStatus[]) =>
    query.data?.filter(({ status }) => statuses.includes(status)).length ?? "—";
  return (
    <>
      <StatCardStrip
        items={[
          { label: "Present", icon: UserCheck, tone: "success", value: count("present") },
          { label: "Late", icon: Clock, tone: "warning", value: count("late") },
          { label: "Absent", icon: UserX, tone: "danger", value: count("absent") },
          { label: "On leave / half day", icon: CalendarDays, value: count("on_leave", "half_day") },
        ]}
      />
      <SectionCard
        icon={CalendarDays}
        title="Today's Attendance"
        count={query.data && shown.length}
        className="min-h-75 flex-1 short:min-h-60"
        actions={
          <>
            <SearchField value={search} onChange={setSearch} placeholder="Search…" />
            <DayField day={date} onChange={onDateChange} />
            <ExportIconButton
              title="Export CSV"
              write={() => exportDay(date, shown)}
              done="Attendance exported"
              disabled={!query.data}
            />
          </>
        }
      >
        <DataTable
          filterKey={`${date} ${search}`}
          fillHeight
          columns={columns}
          data={shown}
          emptyState={
            <QueryState query={query} noun="attendance">
              <EmptyState icon={CalendarDays} title="No attendance records for this date." />
            </QueryState>
          }
        />
      </SectionCard>
    </>
  );
}
