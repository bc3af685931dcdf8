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

const LEAST_HEIGHT = 14;

interface LogBlockProps {
  log: TimesheetLog;
  /** Without it the block can't be pressed. */
  onClick?: (log: TimesheetLog) => void;
}

const labelAt = (offset: number) => slotToLabel(Math.round(offset * SLOTS_PER_HOUR));

/** An entry at its place on a day. One task has one colour. */
export function LogBlock({ log, onClick }: LogBlockProps) {
  const { startTime, endTime, clientName, remarks } = log;
  const name = log.taskName ?? log.name;
  const [start, end] = [logTimeToOffset(startTime), logTimeToOffset(endTime)];
  // One that ended at midnight is logged until 23:59.
  if (end <= 0) return null;
  const height = Math.max((end - start) * HOUR_HEIGHT, LEAST_HEIGHT);
  const isBrief = height <= SLOT_HEIGHT;
  const hue = HUES[hueFor(name || clientName || log.id)];
  return (
    <div
      title={[clientName, name, remarks, onClick && "Click to edit or delete"].filter(Boolean).join(" · ")}
      className={cn(
        "absolute right-1 left-2 z-1 flex overflow-hidden rounded-[6px] border border-transparent bg-clip-padding pr-2 pl-2.5",
        height < SLOT_HEIGHT ? "text-[10px] leading-3" : "text-[11.5px] leading-4",
        isBrief ? "items-center gap-2" : "flex-col py-1 *:shrink-0",
        hue.tint,
      )}
      style={{ top: start * HOUR_HEIGHT, height }}
    >
      <span className={cn("absolute inset-y-0 left-0 w-0.75", hue.solid)} />
      {/* A quarter of an hour has one line: what and for whom, since the grid says when. */}
      {!isBrief && (
        <small className={cn("truncate text-micro", hue.text)}>
          {labelAt(start)} – {labelAt(end)}
        </small>
      )}
      {name && (
        <strong className={cn("font-semibold text-primary", isBrief && "truncate")}>
          {isBrief ? <SingleLineName name={name} /> : <TwoLineName name={name} />}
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
          // Else it would begin a selection.
          onPointerDown={(event) => event.stopPropagation()}
        />
      )}
    </div>
  );
}
