import type { AttendanceRecord } from "@/contract/attendance";
import { HOUR_HEIGHT, timeToOffset } from "@/rules/timesheet/timeSlots";
import { cn } from "@/ui/kit/cn";

const MARK_HEIGHT = 18;
const timeFormat = new Intl.DateTimeFormat("en-US", {
  hour: "numeric",
  minute: "2-digit",
  timeZone: "Asia/Kolkata",
});

/** Marks on the timeline for the times at which a staff member punched in and out. */
export function PunchMarks({ clockIn, clockOut }: Pick<AttendanceRecord, "clockIn" | "clockOut">) {
  const startOffset = clockIn ? timeToOffset(clockIn) : undefined;
  const endOffset = clockOut ? timeToOffset(clockOut) : undefined;
  return (
    <>
      {startOffset !== undefined && endOffset !== undefined && endOffset > startOffset && (
        <div
          className="absolute left-0.5 w-0.75 rounded-full border-green-tint border-l-3"
          style={{
            top: startOffset * HOUR_HEIGHT,
            height: (endOffset - startOffset) * HOUR_HEIGHT,
          }}
        />
      )}
      <PunchMark label="In" timestamp={clockIn} offset={startOffset} />
      <PunchMark label="Out" timestamp={clockOut} offset={endOffset} />
    </>
  );
}

interface PunchMarkProps {
  label: "In" | "Out";
  timestamp: string | null;
  /** In hours since midnight. */
  offset: number | undefined;
}

const PunchMark = ({ label, timestamp, offset }: PunchMarkProps) =>
  timestamp &&
  offset !== undefined && (
    <span
      title={`Clock ${label.toLowerCase()}: ${timestamp}`}
      className={cn(
        "absolute left-0.5 z-2 whitespace-nowrap rounded-full px-1.75 font-semibold text-micro text-on-brand leading-4.5",
        // The "In" mark is above its time, so that it doesn't cover an entry that starts then.
        label === "In" ? "-translate-y-full bg-success" : "bg-danger",
      )}
      // Shortly after midnight, the column's header would cover the "In" mark.
      style={{ top: Math.max(offset * HOUR_HEIGHT, label === "In" ? MARK_HEIGHT : 0) }}
    >
      {label} · {timeFormat.format(new Date(timestamp))}
    </span>
  );
