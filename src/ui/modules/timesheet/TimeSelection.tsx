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
import { HEADER_HEIGHT } from "./TimeTable";
import type { SelectionHandlers } from "./useTimeSelection";

interface KeyboardTimeSelectionProps {
  day: string;
  dragRange: DragRange | undefined;
  selectionHandlers: SelectionHandlers;
}

function scrollToSlot(scrollArea: Element, slot: number): void {
  const slotTop = slot * SLOT_HEIGHT;
  const minScrollTop = slotTop + SLOT_HEIGHT + HEADER_HEIGHT - scrollArea.clientHeight;
  scrollArea.scrollTop = Math.min(slotTop, Math.max(minScrollTop, scrollArea.scrollTop));
}

/**
 * Lets the user select time with the keyboard: the arrow keys move the selection, with Shift they extend it, and Enter
 * opens the dialog to log it.
 */
export function KeyboardTimeSelection({ day, dragRange, selectionHandlers }: KeyboardTimeSelectionProps) {
  const { onDragStart, onDragMove, onDragEnd, onDragCancel } = selectionHandlers;
  const currentSlot = useClockValue((now) => Math.floor(timeToOffset(now) * SLOTS_PER_HOUR));

  function handleKeyDown(event: KeyboardEvent) {
    if (event.key === "Escape") return onDragCancel();
    const isUp = event.key === "ArrowUp";
    if (!isUp && event.key !== "ArrowDown") return;
    event.preventDefault();
    const slot = dragRange ? clampSlot(dragRange.endSlot + (isUp ? -1 : 1)) : currentSlot;
    if (dragRange && event.shiftKey) onDragMove(day, slot);
    else onDragStart(day, slot);
    const scrollArea = event.currentTarget.closest("[data-time-table]");
    if (scrollArea) scrollToSlot(scrollArea, slot);
  }

  const selectedText = dragRange && slotBounds(dragRange).map(slotToLabel).join(" – ");
  return (
    <button
      type="button"
      aria-label={`Log time on ${formatDateOnly(day)}${selectedText ? `, ${selectedText}` : ""}`}
      aria-description="Select a time with the arrow keys. Hold Shift to select more time."
      className="absolute inset-0 cursor-default -outline-offset-2"
      onKeyDown={handleKeyDown}
      onBlur={() => dragRange && onDragCancel()}
      onClick={({ detail }) => {
        // `detail` is 0 for the keyboard. Clicks with the pointer are handled by the column.
        if (detail > 0) return;
        if (!dragRange) onDragStart(day, currentSlot);
        onDragEnd();
      }}
    />
  );
}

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
