import {
  type FocusEvent,
  Fragment,
  memo,
  type ReactNode,
  useCallback,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { flushSync } from "react-dom";
import { cn } from "@/ui/kit/cn";

/** How far beyond what is in sight there are rows already, in pixels. */
const AHEAD = 500;
/** So many come and go at once. */
const STEP = 4;

/** From the first row to the one that is no longer near, and how high each of them is. */
interface Near {
  first: number;
  end: number;
  rowHeight: number;
}

/** Which rows are near what is in sight, whatever scrolls them. None in a window that isn't laid out. */
function rowsNear(body: HTMLTableSectionElement): Near | undefined {
  const rowHeight = body.querySelector("[aria-rowindex]")?.getBoundingClientRect().height;
  if (!rowHeight) return undefined;
  const { top } = body.getBoundingClientRect();
  const seen = body.closest("table")!.parentElement!.getBoundingClientRect();
  const stepsTo = (y: number) => (y - top) / rowHeight / STEP;
  return {
    first: Math.max(0, Math.floor(stepsTo(Math.max(seen.top, 0) - AHEAD)) * STEP),
    end: Math.max(STEP, Math.ceil(stepsTo(Math.min(seen.bottom, window.innerHeight) + AHEAD)) * STEP),
    rowHeight,
  };
}

/** The places of the rows that have to be there: near the ones in sight, or next to the one with the focus, where Tab leads. */
function useRowsInSight(rows: readonly { id: string }[], isWhole: boolean) {
  const body = useRef<HTMLTableSectionElement>(null);
  const [near, setNear] = useState<Near>({ first: 0, end: 5 * STEP, rowHeight: 0 });
  const [focusedId, setFocusedId] = useState<string>();

  const look = useCallback(() => {
    const now = rowsNear(body.current!);
    if (!now) return;
    setNear((known) =>
      known.first === now.first && known.end === now.end && known.rowHeight === now.rowHeight ? known : now,
    );
  }, []);
  // Each time, because what stands above the rows may have grown. Asked at once, the browser would lay out a page that isn't finished.
  useLayoutEffect(() => {
    const frame = requestAnimationFrame(look);
    return () => cancelAnimationFrame(frame);
  });
  useLayoutEffect(() => {
    const resizing = new ResizeObserver(look);
    resizing.observe(body.current!.closest("table")!.parentElement!);
    document.addEventListener("scroll", look, { capture: true, passive: true });
    return () => {
      resizing.disconnect();
      document.removeEventListener("scroll", look, { capture: true });
    };
  }, [look]);

  const end = isWhole ? rows.length : Math.min(near.end, rows.length);
  // There may be fewer rows than a moment ago.
  const first = isWhole ? 0 : Math.min(near.first, Math.max(0, end - STEP));
  const places = new Set(Array.from({ length: end - first }, (_, index) => first + index));
  const focused = focusedId === undefined ? -1 : rows.findIndex(({ id }) => id === focusedId);
  if (focused >= 0) for (const place of [focused - 1, focused, focused + 1]) places.add(place);

  return {
    places: [...places].filter((place) => rows[place]).sort((one, other) => one - other),
    rowHeight: near.rowHeight,
    body: {
      ref: body,
      onFocus: ({ target }: FocusEvent) =>
        setFocusedId(target.closest<HTMLElement>("[data-row]")?.dataset.row),
    },
  };
}

/** Whether the page is being printed. It is drawn like that before the printer takes it. */
function useIsPrinting(): boolean {
  const [isPrinting, setIsPrinting] = useState(false);
  useEffect(() => {
    const begin = () => flushSync(() => setIsPrinting(true));
    const end = () => setIsPrinting(false);
    window.addEventListener("beforeprint", begin);
    window.addEventListener("afterprint", end);
    return () => {
      window.removeEventListener("beforeprint", begin);
      window.removeEventListener("afterprint", end);
    };
  }, []);
  return isPrinting;
}

interface RowsInSightProps<Row> {
  rows: readonly Row[];
  /** How many the table's head has. */
  headRows: number;
  className?: string;
  /** On paper it has all of its rows. */
  printsWhole?: boolean;
  onRowClick?: (row: Row) => void;
  /** The cells of a row. */
  children: (row: Row) => ReactNode;
}

/** The body of a table that may have thousands of rows, each as high as the first. Only those near the ones in sight are drawn. */
export function RowsInSight<Row extends { id: string }>({
  rows,
  headRows,
  className,
  printsWhole = false,
  onRowClick,
  children,
}: RowsInSightProps<Row>) {
  const isPrinting = useIsPrinting();
  const { places, rowHeight, body } = useRowsInSight(rows, printsWhole && isPrinting);
  return (
    <tbody {...body} className={className}>
      {places.map((place, index) => (
        <Fragment key={rows[place].id}>
          <Gap height={(place - (places[index - 1] ?? -1) - 1) * rowHeight} />
          <TableRow row={rows[place]} number={place + 1 + headRows} cells={children} onClick={onRowClick} />
        </Fragment>
      ))}
      <Gap height={(rows.length - 1 - (places.at(-1) ?? -1)) * rowHeight} />
    </tbody>
  );
}

/** In the place of rows that aren't drawn. */
const Gap = ({ height }: { height: number }) => height > 0 && <tr aria-hidden style={{ height }} />;

interface TableRowProps<Row> {
  row: Row;
  number: number;
  cells: (row: Row) => ReactNode;
  onClick?: (row: Row) => void;
}

/** Drawn once for as long as it is there, however often others come and go. */
const TableRow = memo(<Row extends { id: string }>({ row, number, cells, onClick }: TableRowProps<Row>) => (
  <tr
    data-row={row.id}
    aria-rowindex={number}
    className={cn("group/row", onClick && "cursor-pointer")}
    onClick={onClick && (() => onClick(row))}
  >
    {cells(row)}
  </tr>
)) as <Row extends { id: string }>(props: TableRowProps<Row>) => ReactNode;
