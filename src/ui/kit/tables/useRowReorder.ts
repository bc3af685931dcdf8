import { type PointerEvent, useRef, useState } from "react";

/**
 * Lets users drag the rows of a list by a handle. `onReorder` gets the dragged row and the row under the pointer, each
 * time the pointer reaches another row. `onEnd` gets the dragged row when the user drops it.
 */
export function useRowReorder(
  onReorder: (draggedId: string, targetId: string) => void,
  onEnd?: (draggedId: string) => void,
) {
  const [draggingId, setDraggingId] = useState<string>();
  const rows = useRef(new Map<string, HTMLElement>());
  // The list is rendered with a new order during a drag, so the latest functions must be called.
  const latestOnReorder = useRef(onReorder);
  latestOnReorder.current = onReorder;
  const latestOnEnd = useRef(onEnd);
  latestOnEnd.current = onEnd;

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
        if (targetId) latestOnReorder.current(id, targetId);
      };
      const end = () => {
        setDraggingId(undefined);
        drag.abort();
        latestOnEnd.current?.(id);
      };
      window.addEventListener("pointermove", move, { signal });
      window.addEventListener("pointerup", end, { signal });
      window.addEventListener("pointercancel", end, { signal });
    },
  };
}
