interface ColumnWidth {
  width: number;
  grows?: boolean;
  pinned?: boolean | "end";
}

export interface ColumnPlace {
  width: string;
  left?: string;
  right?: string;
}

const sum = (columns: readonly ColumnWidth[]) => columns.reduce((total, { width }) => total + width, 0);

/**
 * How wide each column is, and where a pinned one stops when the table scrolls sideways, as CSS. That depends on the
 * room of the table's scroller alone (100cqw), never on the rows in sight.
 */
export function columnPlaces(columns: readonly ColumnWidth[]) {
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
