import { useMemo, useRef, useState } from "react";
import type { DragRange } from "@/rules/timesheet/timeSlots";

/** What a day tells while time is selected on it. */
export interface SelectionHandlers {
  onDragStart: (day: string, slot: number) => void;
  onDragMove: (day: string, slot: number) => void;
  onDragEnd: () => void;
  onDragCancel: () => void;
}

/** A stretch of a day that the user selects. `onSelected` must stay the same. */
export function useTimeSelection(onSelected: (range: DragRange) => void) {
  const [dragRange, setDragRange] = useState<DragRange>();
  // A release can come before the last move is drawn.
  const current = useRef<DragRange>(undefined);
  const selection = useMemo((): SelectionHandlers => {
    const select = (range: DragRange | undefined) => {
      current.current = range;
      setDragRange(range);
    };
    return {
      onDragStart: (day, slot) => select({ day, startSlot: slot, endSlot: slot }),
      onDragMove: (day, slot) => {
        const range = current.current;
        if (range && (range.endSlot !== slot || range.day !== day)) select({ ...range, day, endSlot: slot });
      },
      onDragEnd: () => {
        const range = current.current;
        select(undefined);
        if (range) onSelected(range);
      },
      onDragCancel: () => select(undefined),
    };
  }, [onSelected]);
  return { dragRange, selection };
}
