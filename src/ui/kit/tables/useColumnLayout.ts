import { useState } from "react";

interface ColumnWidth<T> {
  header: string;
  width: number;
  longestText?: (records: readonly T[]) => string;
  grows?: boolean;
  pinned?: boolean | "end";
  group?: string;
}

export interface ColumnLayout {
  /** Unique in the table, even if two groups have a column with the same heading. */
  key: string;
  width: string;
  left?: string;
  right?: string;
}

const sum = (columns: readonly { width: number }[]) => columns.reduce((total, { width }) => total + width, 0);

/** The width of a letter in codes and numbers, in pixels. */
const LETTER_WIDTH = 7;

/**
 * Calculates the width of each column and the position of pinned columns, as CSS values. They depend on the width of
 * the scrolling element (100cqw) and on all records, so they stay the same on each page. `padding` is the horizontal
 * padding of a cell in pixels.
 */
export function useColumnLayout<T>(
  columnWidths: readonly ColumnWidth<T>[],
  records: readonly T[],
  padding = 30,
) {
  // The length of each column's longest text so far, by column key. Columns don't get narrower when a search leaves
  // fewer records.
  const [longest] = useState(() => new Map<string, number>());
  const columns = columnWidths.map((column) => {
    const key = `${column.group} ${column.header}`;
    const letters = Math.max(longest.get(key) ?? 0, column.longestText?.(records).length ?? 0);
    longest.set(key, letters);
    return { ...column, key, width: Math.max(column.width, letters && letters * LETTER_WIDTH + padding) };
  });
  const minWidth = sum(columns);
  const growing = sum(columns.filter(({ grows }) => grows));
  let left = "0px";
  const layouts = columns.map(({ key, width: minColumnWidth, grows, pinned }) => {
    const share = (minColumnWidth / growing).toFixed(4);
    // Rounds to whole pixels, because there would be gaps between pinned columns otherwise.
    const width = grows
      ? `round(down, ${minColumnWidth}px + max(0px, 100cqw - ${minWidth}px) * ${share}, 1px)`
      : `${minColumnWidth}px`;
    const isPinnedLeft = pinned === true;
    const layout: ColumnLayout = { key, width, left: isPinnedLeft ? left : undefined };
    if (isPinnedLeft) left = `calc(${left} + ${width})`;
    return layout;
  });
  // Pinned columns beyond the right edge of the visible area stay at that edge.
  let right = "0px";
  for (const [index, { pinned }] of [...columns.entries()].reverse()) {
    if (!pinned) continue;
    layouts[index].right = right;
    right = `calc(${right} + ${layouts[index].width})`;
  }
  return { layouts, minWidth, pinnedWidth: left };
}
