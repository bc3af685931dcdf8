interface ColumnWidth {
  width: number;
  grows?: boolean;
  pinned?: boolean;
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
    const place = { width, left: pinned ? left : undefined };
    if (pinned) left = `calc(${left} + ${width})`;
    return place;
  });
  return { places, narrowest, pinnedWidth: left };
}
