import { AlarmClock, BadgeCheck, type LucideIcon, UserCheck, UserGroup } from "lucide-react";
import type { AttendanceRosterRow } from "@/contract/attendance";
import {
  type AttendanceFigure,
  compareAttendance,
  formatDelta,
  formatDifference,
} from "@/rules/attendance/compareAttendance";
import { Badge } from "@/ui/kit/Badge";
import type { HueName } from "@/ui/kit/hues";
import { IconTile } from "@/ui/kit/IconTile";

interface KpiCardProps {
  label: string;
  icon: LucideIcon;
  hue: HueName;
  suffix?: string;
  /** Undefined while the data is loading. */
  figure: AttendanceFigure | undefined;
}

const KpiCard = ({ label, icon, hue, suffix = "", figure }: KpiCardProps) => (
  <div className="flex min-w-0 items-start justify-between gap-3 border-faint border-l enlarged:nth-[n+3]:border-t py-4 pr-5 pl-5 first:border-l-0 last:pr-2.5 enlarged:odd:border-l-0 narrow:px-4 short:py-3">
    <div className="min-w-0">
      <h3 className="truncate font-medium text-control text-subtle">{label}</h3>
      <p className="my-1 font-mono font-semibold text-[26px] text-primary leading-8 tracking-[-0.05em]">
        {figure ? `${String(figure.value).padStart(2, "0")}${suffix}` : "—"}
      </p>
      {figure && (
        <p className="flex flex-wrap items-center gap-x-2 text-small text-subtle">
          <Badge variant={figure.delta >= 0 ? "success" : "danger"}>{formatDelta(figure.delta)}</Badge>
          {formatDifference(figure.difference)}
        </p>
      )}
    </div>
    <IconTile icon={icon} hue={hue} size={36} shape="circle" />
  </div>
);

interface AttendanceFiguresProps {
  today: readonly AttendanceRosterRow[] | undefined;
  yesterday: readonly AttendanceRosterRow[] | undefined;
}

/** The number of staff members who have punched in today, compared with yesterday. */
export function AttendanceFigures({ today, yesterday }: AttendanceFiguresProps) {
  const figures = today && yesterday && compareAttendance(today, yesterday);
  return (
    <div className="grid grid-cols-4 enlarged:grid-cols-2">
      <KpiCard label="Total Employees" icon={UserGroup} hue="blue" figure={figures?.total} />
      <KpiCard label="Attendance Rate" icon={UserCheck} hue="green" suffix="%" figure={figures?.rate} />
      <KpiCard label="On Time" icon={BadgeCheck} hue="teal" figure={figures?.onTime} />
      <KpiCard label="Late Clock In" icon={AlarmClock} hue="orange" figure={figures?.late} />
    </div>
  );
}
