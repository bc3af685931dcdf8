import type { AttendanceRecord } from "@/contract/attendance";
import { HOUR_HEIGHT, timeToOffset } from "@/rules/timesheet/timeSlots";
import { cn } from "@/ui/kit/cn";

const MARK_HEIGHT = 18;
const clock = new Intl.DateTimeFormat("en-US", {
  hour: "numeric",
  minute: "2-digit",
  timeZone: "Asia/Kolkata",
});

/** When somebody came and went, at its place on the day. */
export function PunchMarks({ clockIn, clockOut }: Pick<AttendanceRecord, "clockIn" | "clockOut">) {
  const start = clockIn ? timeToOffset(clockIn) : undefined;
  const end = clockOut ? timeToOffset(clockOut) : undefined;
  return (
    <>
      {start !== undefined && end !== undefined && end > start && (
        <div
          className="absolute left-0.5 w-0.75 rounded-full border-green-tint border-l-3"
          style={{
            top: start * HOUR_HEIGHT,
            height: (end - start) * HOUR_HEIGHT,
          }}
        />
      )}
      <Mark word="In" instant={clockIn} at={start} />
      <Mark word="Out" instant={clockOut} at={end} />
    </>
  );
}

interface MarkProps {
  word: "In" | "Out";
  instant: string | null;
  at: number | undefined;
}

const Mark = ({ word, instant, at }: MarkProps) =>
  instant &&
  at !== undefined && (
    <span
      title={`Clock ${word.toLowerCase()}: ${instant}`}
      className={cn(
        "absolute left-0.5 z-2 whitespace-nowrap rounded-full px-1.75 font-semibold text-micro text-on-brand leading-4.5",
        // What follows begins below it.
        word === "In" ? "-translate-y-full bg-success" : "bg-danger",
      )}
      // Just after midnight it would lie under the day's head.
      style={{ top: Math.max(at * HOUR_HEIGHT, word === "In" ? MARK_HEIGHT : 0) }}
    >
      {word} · {clock.format(new Date(instant))}
    </span>
  );
