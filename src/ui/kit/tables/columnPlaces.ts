interface ColumnWidth<T> {
  width: number;
  longest?: (records: readonly T[]) => string;
  grows?: boolean;
  pinned?: boolean | "end";
}

export interface ColumnPlace {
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
export function columnPlaces<T>(asked: readonly ColumnWidth<T>[], records: readonly T[], padding = 30) {
  const columns = asked.map((column) => {
    const longest = column.longest?.(records).length ?? 0;
    return { ...column, width: Math.max(column.width, longest && longest * LETTER + padding) };
  });
  const narrowest = sum(columns);
  const growing = sum(columns.filter(({ grows }) => grows));
  let left = "0px";
  const places = columns.map(({ width: least, grows, pinned }) => {
    const share = (least / growing).toFixed(4);
    // In whole pixels, or pinned columns would stand a hair apart.
    const width = grows
      ? `round(down, ${least}px + max(0px, 100cqw - ${narrowest}px) * ${share}, 1px)`
      : `${least}px`;
    const isLeading = pinned === true;
    const place: ColumnPlace = { width, left: isLeading ? left : undefined };
    if (isLeading) left = `calc(${left} + ${width})`;
    return place;
  });
  let right = 0;
  for (const [index, { width, pinned }] of [...columns.entries()].reverse()) {
    if (pinned !== "end") continue;
    places[index].right = `${right}px`;
    right += width;
  }
  return { places, narrowest, pinnedWidth: left };
}
