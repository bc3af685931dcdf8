import { type PointerEvent, useRef, useState } from "react";

/**
 * Lets the rows of a list be dragged by their grips. `onReorder` gets the dragged row and the one under the pointer, for
 * each that the drag passes; `onEnd` gets the dragged row when it is let go.
 */
export function useRowReorder(
  onReorder: (draggedId: string, targetId: string) => void,
  onEnd?: (draggedId: string) => void,
) {
  const [draggingId, setDraggingId] = useState<string>();
  const rows = useRef(new Map<string, HTMLElement>());
  // A drag outlives many redraws, each with a new order.
  const reorder = useRef(onReorder);
  reorder.current = onReorder;
  const finish = useRef(onEnd);
  finish.current = onEnd;

  function rowAt(y: number, draggedId: string): string | undefined {
    for (const [id, row] of rows.current) {
      const { top, bottom } = row.getBoundingClientRect();
      if (id !== draggedId && top <= y && y <= bottom) return id;
    }
  }

  return {
    draggingId,
    setRowRef: (id: string) => (row: HTMLElement | null) => {
      if (row) rows.current.set(id, row);
      else rows.current.delete(id);
    },
    startDrag: (id: string) => (press: PointerEvent) => {
      press.preventDefault();
      setDraggingId(id);
      const drag = new AbortController();
      const { signal } = drag;
      const move = ({ clientY }: globalThis.PointerEvent) => {
        const targetId = rowAt(clientY, id);
        if (targetId) reorder.current(id, targetId);
      };
      const end = () => {
        setDraggingId(undefined);
        drag.abort();
        finish.current?.(id);
      };
      window.addEventListener("pointermove", move, { signal });
      window.addEventListener("pointerup", end, { signal });
      window.addEventListener("pointercancel", end, { signal });
    },
  };
}
