import { useState } from "react";

interface ColumnWidth<T> {
  header: string;
  width: number;
  longest?: (records: readonly T[]) => string;
  grows?: boolean;
  pinned?: boolean | "end";
  group?: string;
}

export interface ColumnPlace {
  /** Tells the column from the others, also from one with the same heading in another group. */
  key: string;
  width: string;
  left?: string;
  right?: string;
}

const sum = (columns: readonly { width: number }[]) => columns.reduce((total, { width }) => total + width, 0);

/** Of a letter in codes and figures, which are all equally wide. */
const LETTER = 7;

/**
 * How wide each column is, and where a pinned one stops when the table scrolls sideways, as CSS. That depends on the
 * room of the table's scroller (100cqw) and on all its records, never on the rows in sight. A cell keeps its `padding`
 * free of text.
 */
export function useColumnPlaces<T>(asked: readonly ColumnWidth<T>[], records: readonly T[], padding = 30) {
  // By key, in letters. A search leaves fewer records, and the columns stay as wide as they were.
  const [longest] = useState(() => new Map<string, number>());
  const columns = asked.map((column) => {
    const key = `${column.group} ${column.header}`;
    const letters = Math.max(longest.get(key) ?? 0, column.longest?.(records).length ?? 0);
    longest.set(key, letters);
    return { ...column, key, width: Math.max(column.width, letters && letters * LETTER + padding) };
  });
  const narrowest = sum(columns);
  const growing = sum(columns.filter(({ grows }) => grows));
  let left = "0px";
  const places = columns.map(({ key, width: least, grows, pinned }) => {
    const share = (least / growing).toFixed(4);
    // In whole pixels, or pinned columns would stand a hair apart.
    const width = grows
      ? `round(down, ${least}px + max(0px, 100cqw - ${narrowest}px) * ${share}, 1px)`
      : `${least}px`;
    const isLeading = pinned === true;
    const place: ColumnPlace = { key, width, left: isLeading ? left : undefined };
    if (isLeading) left = `calc(${left} + ${width})`;
    return place;
  });
  // One that stands further right than the table is wide waits at its right edge.
  let right = "0px";
  for (const [index, { pinned }] of [...columns.entries()].reverse()) {
    if (!pinned) continue;
    places[index].right = right;
    right = `calc(${right} + ${places[index].width})`;
  }
  return { places, narrowest, pinnedWidth: left };
}
