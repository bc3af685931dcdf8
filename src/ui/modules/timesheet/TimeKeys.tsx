import type { KeyboardEvent } from "react";
import {
  clampSlot,
  type DragRange,
  SLOT_HEIGHT,
  SLOTS_PER_HOUR,
  slotBounds,
  slotToLabel,
  timeToOffset,
} from "@/rules/timesheet/timeSlots";
import { formatDateOnly } from "@/ui/kit/dates";
import { useClockValue } from "@/ui/kit/useClockValue";
import { HEAD_HEIGHT } from "./TimeTable";
import type { SelectionHandlers } from "./useTimeSelection";

interface TimeKeysProps {
  day: string;
  dragRange: DragRange | undefined;
  selection: SelectionHandlers;
}

function showSlot(view: Element, slot: number): void {
  const top = slot * SLOT_HEIGHT;
  const lowest = top + SLOT_HEIGHT + HEAD_HEIGHT - view.clientHeight;
  view.scrollTop = Math.min(top, Math.max(lowest, view.scrollTop));
}

/** Selects time by keys: the arrows go to it, with Shift they take more of it, and Enter logs it. */
export function TimeKeys({ day, dragRange, selection }: TimeKeysProps) {
  const { onDragStart, onDragMove, onDragEnd, onDragCancel } = selection;
  const currentSlot = useClockValue((now) => Math.floor(timeToOffset(now) * SLOTS_PER_HOUR));

  function pressKey(event: KeyboardEvent) {
    if (event.key === "Escape") return onDragCancel();
    const isUp = event.key === "ArrowUp";
    if (!isUp && event.key !== "ArrowDown") return;
    event.preventDefault();
    const slot = dragRange ? clampSlot(dragRange.endSlot + (isUp ? -1 : 1)) : currentSlot;
    if (dragRange && event.shiftKey) onDragMove(day, slot);
    else onDragStart(day, slot);
    const view = event.currentTarget.closest("[data-time-table]");
    if (view) showSlot(view, slot);
  }

  const selected = dragRange && slotBounds(dragRange).map(slotToLabel).join(" – ");
  return (
    <button
      type="button"
      aria-label={`Log time on ${formatDateOnly(day)}${selected ? `, ${selected}` : ""}`}
      aria-description="The arrow keys choose the time, with Shift more of it."
      className="absolute inset-0 cursor-default -outline-offset-2"
      onKeyDown={pressKey}
      onBlur={() => dragRange && onDragCancel()}
      onClick={({ detail }) => {
        // The pointer selects by itself.
        if (detail > 0) return;
        if (!dragRange) onDragStart(day, currentSlot);
        onDragEnd();
      }}
    />
  );
}

/** What is being selected, with its times. */
export function SelectedTime({ range }: { range: DragRange }) {
  const [first, after] = slotBounds(range);
  return (
    <div
      className="pointer-events-none absolute right-1 left-2 z-2 flex flex-col justify-between overflow-hidden rounded-[6px] border-[1.5px] border-brand border-dashed bg-brand-tint px-2 font-semibold text-brand text-tiny leading-4"
      style={{ top: first * SLOT_HEIGHT, height: (after - first) * SLOT_HEIGHT }}
    >
      <span>{slotToLabel(first)}</span>
      {after - first > 1 && <span>{slotToLabel(after)}</span>}
    </div>
  );
}
