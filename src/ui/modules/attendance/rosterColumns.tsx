import { MapPin } from "lucide-react";
import type { AttendanceRosterRow } from "@/contract/attendance";
import {
  activeDurationLabel,
  attendanceLabel,
  attendanceVariant,
  timelinessLabel,
  WORK_LOCATION_LABEL,
} from "@/rules/attendance/attendanceLabels";
import { getEmployeeName, type RosterRow } from "@/rules/attendance/roster";
import { Avatar } from "@/ui/kit/Avatar";
import { Badge } from "@/ui/kit/Badge";
import { Icon } from "@/ui/kit/Icon";
import { badgeColumn, CodeText, codeColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { useClockValue } from "@/ui/kit/useClockValue";
import { formatPunch } from "./formatPunch";

/** The time counts up while the staff member is at work. */
const ActiveTime = ({ row }: { row: AttendanceRosterRow }) => (
  <CodeText>{useClockValue((now) => activeDurationLabel(row, now))}</CodeText>
);

const AVATAR_TONES = ["brand", "success", "warning", "danger", "neutral"] as const;

/** Chooses a colour by the staff member's id, because several staff members may have the same initials. */
function toneForKey(userId: string) {
  let hash = 0;
  for (let i = 0; i < userId.length; i++) hash = (Math.imul(hash, 31) + userId.charCodeAt(i)) >>> 0;
  return AVATAR_TONES[hash % AVATAR_TONES.length];
}

const getWorkLocation = ({ clockInGeo }: AttendanceRosterRow) => clockInGeo?.workLocation ?? "unknown";

export const ROSTER_COLUMNS: TableColumn<RosterRow>[] = [
  {
    header: "Employee",
    width: 230,
    grows: true,
    cell: (row) => (
      <span className="flex items-center gap-3 font-semibold text-primary">
        <span className="print:hidden">
          <Avatar
            initials={row.initials ?? getEmployeeName(row).slice(0, 2).toUpperCase()}
            size={32}
            tone={toneForKey(row.userId)}
          />
        </span>
        <span className="truncate print:whitespace-normal">{getEmployeeName(row)}</span>
      </span>
    ),
  },
  badgeColumn(
    "Attendance",
    ({ status }) => attendanceLabel(status),
    ({ status }) => attendanceVariant(status),
    { width: 130, grows: true },
  ),
  badgeColumn("Status", timelinessLabel, ({ status }) => (status === "late" ? "danger" : "success"), {
    width: 122,
    grows: true,
  }),
  codeColumn("Clock In", ({ clockIn }) => formatPunch(clockIn), { width: 118, grows: true }),
  codeColumn("Clock Out", ({ clockOut }) => formatPunch(clockOut), { width: 118, grows: true }),
  { header: "Active Time", width: 126, grows: true, cell: (row) => <ActiveTime row={row} /> },
  {
    header: "Location",
    width: 106,
    grows: true,
    cell: (row) => (
      <Badge variant={getWorkLocation(row) === "office" ? "info" : "neutral"}>
        {WORK_LOCATION_LABEL[getWorkLocation(row)]}
      </Badge>
    ),
  },
  {
    header: "Geo Location",
    width: 270,
    grows: true,
    cell: ({ clockInGeo }) =>
      clockInGeo?.address ? (
        <span
          title={clockInGeo.address}
          className="flex max-w-55 items-center gap-1.5 text-brand print:max-w-none print:text-secondary"
        >
          <Icon icon={MapPin} size={14} className="print:hidden" />
          <span className="truncate print:whitespace-normal">{clockInGeo.address}</span>
        </span>
      ) : (
        "-"
      ),
  },
];

/** The texts of a row's cells, for the exported Excel file. */
export const rosterRowTexts = (row: RosterRow): string[] => [
  getEmployeeName(row),
  attendanceLabel(row.status),
  timelinessLabel(row) ?? "—",
  formatPunch(row.clockIn),
  formatPunch(row.clockOut),
  // biome-ignore lint/plugin: the file contains the time at the moment of the export
  activeDurationLabel(row, Date.now()),
  WORK_LOCATION_LABEL[getWorkLocation(row)],
  row.clockInGeo?.address ?? "—",
];
