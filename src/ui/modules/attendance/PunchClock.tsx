import type { AttendanceRosterRow } from "@/contract/attendance";
import { attendanceLabel } from "@/rules/attendance/attendanceLabels";
import { twoDigits } from "@/rules/timesheet/loggedTime";
import { ProgressRing } from "@/ui/kit/charts/ProgressRing";
import { useClockValue } from "@/ui/kit/useClockValue";
import { formatPunch } from "./formatPunch";

/** Such as "9h" or "8h 30m". */
function formatShiftLength(seconds: number): string {
  const hours = Math.floor(seconds / 3600);
  const minutes = Math.round((seconds % 3600) / 60);
  return minutes > 0 ? `${hours}h ${minutes}m` : `${hours}h`;
}

/** The time between the punches. Without a punch-out, the time until now counts. */
function elapsedSeconds(attendance: AttendanceRosterRow | undefined, now: number): number {
  if (!attendance?.clockIn) return 0;
  const until = attendance.clockOut ? Date.parse(attendance.clockOut) : now;
  return Math.max(0, Math.floor((until - Date.parse(attendance.clockIn)) / 1000));
}

interface PunchClockProps {
  attendance: AttendanceRosterRow | undefined;
  /** The length of the user's shift. */
  expectedSeconds: number;
}

/** The user's working time today, compared with the length of their shift. It counts up until the user punches out. */
export function PunchClock({ attendance, expectedSeconds }: PunchClockProps) {
  const elapsed = useClockValue((now) => elapsedSeconds(attendance, now));
  const hours = Math.floor(elapsed / 3600);
  const minutes = twoDigits(Math.floor((elapsed % 3600) / 60));
  const tiles = { Hours: twoDigits(hours), Minutes: minutes, Seconds: twoDigits(elapsed % 60) };
  const figures = {
    "Punch in": formatPunch(attendance?.clockIn),
    "Punch out": formatPunch(attendance?.clockOut),
    "Active time": attendance?.clockIn ? `${twoDigits(hours)}h ${minutes}m` : "—",
    Status: attendance ? attendanceLabel(attendance.status) : "—",
  };

  return (
    <div className="mt-5 grid grid-cols-[140px_1fr] items-center gap-x-7 gap-y-5 narrow:gap-x-5 narrow:gap-y-4">
      <div className="row-span-2">
        <ProgressRing percent={(elapsed / expectedSeconds) * 100} size={140} strokeWidth={31}>
          <span className="grid text-center font-ui">
            <span className="font-bold text-[16px] text-primary leading-5 tracking-[-0.02em]">
              {hours}h {minutes}m
            </span>
            <span className="font-semibold text-[10px] text-subtle uppercase leading-3.5 tracking-[0.06em]">
              of {formatShiftLength(expectedSeconds)}
            </span>
          </span>
        </ProgressRing>
      </div>
      <div className="grid grid-cols-3 gap-3">
        {Object.entries(tiles).map(([caption, value]) => (
          <div
            key={caption}
            className="flex flex-wrap items-baseline justify-center gap-x-2.5 rounded-card bg-tint px-2 py-4 narrow:flex-col narrow:items-center narrow:py-3"
          >
            <span className="font-mono font-semibold text-[34px] text-primary leading-10 tracking-[-0.05em]">
              {value}
            </span>
            <span className="font-semibold text-subtle text-tiny uppercase tracking-[0.06em]">{caption}</span>
          </div>
        ))}
      </div>
      <dl className="grid grid-cols-4">
        {Object.entries(figures).map(([name, value]) => (
          <div key={name} className="flex min-w-0 flex-col-reverse border-faint border-l-2 pl-4 narrow:pl-3">
            <dt className="text-small text-subtle">{name}</dt>
            <dd className="font-semibold text-heading text-primary">{value}</dd>
          </div>
        ))}
      </dl>
    </div>
  );
}
