import type { TimesheetLog } from "@/contract/timesheet";
import {
  HOUR_HEIGHT,
  logTimeToOffset,
  SLOT_HEIGHT,
  SLOTS_PER_HOUR,
  slotToLabel,
} from "@/rules/timesheet/timeSlots";
import { cn } from "@/ui/kit/cn";
import { HUES, hueFor } from "@/ui/kit/hues";
import { SingleLineName, TwoLineName } from "@/ui/kit/SingleLineName";

const MIN_HEIGHT = 14;

interface LogBlockProps {
  log: TimesheetLog;
  /** Without it, the entry can't be clicked. */
  onClick?: (log: TimesheetLog) => void;
}

const formatTimeOfDay = (hoursSinceMidnight: number) =>
  slotToLabel(Math.round(hoursSinceMidnight * SLOTS_PER_HOUR));

/** A timesheet entry on the timeline. All entries for a task have the same colour. */
export function LogBlock({ log, onClick }: LogBlockProps) {
  const { startTime, endTime, clientName, remarks } = log;
  const name = log.taskName ?? log.name;
  const [start, end] = [logTimeToOffset(startTime), logTimeToOffset(endTime)];
  // "00:00" isn't a valid end. Entries until midnight end at "23:59".
  if (end <= 0) return null;
  const height = Math.max((end - start) * HOUR_HEIGHT, MIN_HEIGHT);
  const isSingleLine = height <= SLOT_HEIGHT;
  const hue = HUES[hueFor(name || clientName || log.id)];
  return (
    <div
      title={[clientName, name, remarks, onClick && "Click to edit or delete"].filter(Boolean).join(" · ")}
      className={cn(
        "absolute right-1 left-2 z-1 flex overflow-hidden rounded-[6px] border border-transparent bg-clip-padding pr-2 pl-2.5",
        height < SLOT_HEIGHT ? "text-[10px] leading-3" : "text-[11.5px] leading-4",
        isSingleLine ? "items-center gap-2" : "flex-col py-1 *:shrink-0",
        hue.tint,
      )}
      style={{ top: start * HOUR_HEIGHT, height }}
    >
      <span className={cn("absolute inset-y-0 left-0 w-0.75", hue.solid)} />
      {/* An entry of 15 minutes has only one line, so its times are omitted. The timeline shows them. */}
      {!isSingleLine && (
        <small className={cn("truncate text-micro", hue.text)}>
          {formatTimeOfDay(start)} – {formatTimeOfDay(end)}
        </small>
      )}
      {name && (
        <strong className={cn("font-semibold text-primary", isSingleLine && "truncate")}>
          {isSingleLine ? <SingleLineName name={name} /> : <TwoLineName name={name} />}
        </strong>
      )}
      {clientName && <span className="truncate">{clientName}</span>}
      {remarks && <span className="truncate">{remarks}</span>}
      {onClick && (
        <button
          type="button"
          aria-label={`Edit timesheet entry ${startTime}–${endTime}`}
          className="absolute inset-0 rounded-[6px] -outline-offset-2"
          onClick={() => onClick(log)}
          // Otherwise, the click would also start a selection.
          onPointerDown={(event) => event.stopPropagation()}
        />
      )}
    </div>
  );
}
