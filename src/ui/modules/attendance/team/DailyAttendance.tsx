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
import { AttendanceDateInput } from "./AttendanceDateInput";
import { ATTENDANCE_STATUS_LABEL, ATTENDANCE_STATUS_VARIANT, totalHoursLabel } from "./dayStatus";
import { ExportIconButton } from "./ExportIconButton";
import { exportDailyAttendance } from "./exportDailyAttendance";

const WORK_LOCATION_VARIANT: Record<WorkLocation, BadgeVariant> = {
  office: "success",
  home: "info",
  unknown: "neutral",
};
const MAX_ADDRESS_LENGTH = 28;

const renderAddress = (geo: AttendanceGeo | null) => {
  const fullAddress = geo?.address ?? undefined;
  if (!fullAddress) return "Unknown Location";
  const shownAddress =
    fullAddress.length > MAX_ADDRESS_LENGTH ? `${fullAddress.slice(0, MAX_ADDRESS_LENGTH)}…` : fullAddress;
  return <span title={fullAddress}>{shownAddress}</span>;
};
const getWorkLocation = ({ clockInGeo }: AttendanceRosterRow): WorkLocation =>
  clockInGeo?.workLocation ?? "unknown";

type Row = AttendanceRosterRow & { id: string };
const createColumns = (officeAddress: string): TableColumn<Row>[] => [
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
    (row) => WORK_LOCATION_LABEL[getWorkLocation(row)],
    (row) => WORK_LOCATION_VARIANT[getWorkLocation(row)],
    { width: 122 },
  ),
  { header: "In", width: 200, grows: true, cell: ({ clockInGeo }) => renderAddress(clockInGeo) },
  {
    header: "Out",
    width: 200,
    grows: true,
    cell: ({ clockOutGeo }) => (clockOutGeo ? renderAddress(clockOutGeo) : "—"),
  },
  textColumn("Office Location", () => officeAddress, { width: 200 }),
];

interface DailyAttendanceProps {
  date: string;
  onDateChange: (date: string) => void;
}

/** The attendance of all staff members on one day, with the times and locations of their punches. */
export function DailyAttendance({ date, onDateChange }: DailyAttendanceProps) {
  const query = useAttendanceList({ from: date, to: date });
  const { data: location } = useSettingQuery("office_location");
  const officeAddress = location === undefined ? "—" : location?.address || "Not configured";
  const columns = useMemo(() => createColumns(officeAddress), [officeAddress]);
  const [search, setSearch] = useState("");
  const searchText = search.trim().toLowerCase();
  const shownRows = (query.data ?? [])
    .filter(({ employeeName }) => !searchText || employeeName?.toLowerCase().includes(searchText))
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
        count={query.data && shownRows.length}
        className="min-h-75 flex-1 short:min-h-60"
        actions={
          <>
            <SearchField value={search} onChange={setSearch} placeholder="Search…" />
            <AttendanceDateInput date={date} onChange={onDateChange} />
            <ExportIconButton
              title="Export CSV"
              exportFile={() => exportDailyAttendance(date, shownRows)}
              successMessage="Attendance exported"
              disabled={!query.data}
            />
          </>
        }
      >
        <DataTable
          filterKey={`${date} ${search}`}
          fillHeight
          columns={columns}
          data={shownRows}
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
