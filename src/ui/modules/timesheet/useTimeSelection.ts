import { useMemo, useRef, useState } from "react";
import type { DragRange } from "@/rules/timesheet/timeSlots";

/** Called by a day's column while the user selects time. Slots are quarters of an hour. */
export interface SelectionHandlers {
  onDragStart: (day: string, slot: number) => void;
  onDragMove: (day: string, slot: number) => void;
  onDragEnd: () => void;
  onDragCancel: () => void;
}

/** The time that the user is selecting. `onSelect` must be memoized, or all columns are rendered again. */
export function useTimeSelection(onSelect: (range: DragRange) => void) {
  const [dragRange, setDragRange] = useState<DragRange>();
  // The pointer can be released before the last move is rendered, when `dragRange` is still outdated.
  const latestRange = useRef<DragRange>(undefined);
  const selectionHandlers = useMemo((): SelectionHandlers => {
    const changeRange = (range: DragRange | undefined) => {
      latestRange.current = range;
      setDragRange(range);
    };
    return {
      onDragStart: (day, slot) => changeRange({ day, startSlot: slot, endSlot: slot }),
      onDragMove: (day, slot) => {
        const range = latestRange.current;
        if (range && (range.endSlot !== slot || range.day !== day))
          changeRange({ ...range, day, endSlot: slot });
      },
      onDragEnd: () => {
        const range = latestRange.current;
        changeRange(undefined);
        if (range) onSelect(range);
      },
      onDragCancel: () => changeRange(undefined),
    };
  }, [onSelect]);
  return { dragRange, selectionHandlers };
}
