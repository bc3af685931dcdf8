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

/** Rows within this distance of the visible area are rendered too, in pixels. */
const OVERSCAN_PX = 500;
/** While the user scrolls, this many rows are added or removed at a time. */
const ROWS_PER_STEP = 4;

/** `first` is the index of the first row to render, `end` the index after the last one. */
interface NearbyRows {
  first: number;
  end: number;
  rowHeight: number;
}

/**
 * Finds the rows near the visible area. Returns undefined while the table has no height, such as in a hidden window.
 */
function findNearbyRows(body: HTMLTableSectionElement): NearbyRows | undefined {
  const rowHeight = body.querySelector("[aria-rowindex]")?.getBoundingClientRect().height;
  if (!rowHeight) return undefined;
  const { top } = body.getBoundingClientRect();
  const visibleArea = body.closest("table")!.parentElement!.getBoundingClientRect();
  const stepsTo = (y: number) => (y - top) / rowHeight / ROWS_PER_STEP;
  return {
    first: Math.max(0, Math.floor(stepsTo(Math.max(visibleArea.top, 0) - OVERSCAN_PX)) * ROWS_PER_STEP),
    end: Math.max(
      ROWS_PER_STEP,
      Math.ceil(stepsTo(Math.min(visibleArea.bottom, window.innerHeight) + OVERSCAN_PX)) * ROWS_PER_STEP,
    ),
    rowHeight,
  };
}

/**
 * Returns the indexes of the rows to render: the rows near the visible area, and the focused row with its neighbours,
 * so that the Tab key can reach them.
 */
function useVirtualRows(rows: readonly { id: string }[], drawsAllRows: boolean) {
  const body = useRef<HTMLTableSectionElement>(null);
  const [near, setNear] = useState<NearbyRows>({ first: 0, end: 5 * ROWS_PER_STEP, rowHeight: 0 });
  const [focusedId, setFocusedId] = useState<string>();

  const updateNearbyRows = useCallback(() => {
    const nearby = findNearbyRows(body.current!);
    if (!nearby) return;
    setNear((previous) =>
      previous.first === nearby.first &&
      previous.end === nearby.end &&
      previous.rowHeight === nearby.rowHeight
        ? previous
        : nearby,
    );
  }, []);
  // Runs after each render, because content above the rows may have grown. Waits for the next frame, because measuring
  // immediately would force the browser to calculate an unfinished layout.
  useLayoutEffect(() => {
    const frame = requestAnimationFrame(updateNearbyRows);
    return () => cancelAnimationFrame(frame);
  });
  useLayoutEffect(() => {
    const resizing = new ResizeObserver(updateNearbyRows);
    resizing.observe(body.current!.closest("table")!.parentElement!);
    document.addEventListener("scroll", updateNearbyRows, { capture: true, passive: true });
    return () => {
      resizing.disconnect();
      document.removeEventListener("scroll", updateNearbyRows, { capture: true });
    };
  }, [updateNearbyRows]);

  const end = drawsAllRows ? rows.length : Math.min(near.end, rows.length);
  // The number of rows may have decreased.
  const first = drawsAllRows ? 0 : Math.min(near.first, Math.max(0, end - ROWS_PER_STEP));
  const rowIndexes = new Set(Array.from({ length: end - first }, (_, index) => first + index));
  const focusedIndex = focusedId === undefined ? -1 : rows.findIndex(({ id }) => id === focusedId);
  if (focusedIndex >= 0)
    for (const rowIndex of [focusedIndex - 1, focusedIndex, focusedIndex + 1]) rowIndexes.add(rowIndex);

  return {
    rowIndexes: [...rowIndexes].filter((rowIndex) => rows[rowIndex]).sort((one, other) => one - other),
    rowHeight: near.rowHeight,
    bodyProps: {
      ref: body,
      onFocus: ({ target }: FocusEvent) =>
        setFocusedId(target.closest<HTMLElement>("[data-row]")?.dataset.row),
    },
  };
}

/** Becomes true before the browser prints, so that the printed page contains all rows. */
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

interface VirtualRowsProps<Row> {
  rows: readonly Row[];
  /** The number of rows in the table's header. */
  headerRowCount: number;
  className?: string;
  printsAllRows?: boolean;
  onRowClick?: (row: Row) => void;
  /** Renders the cells of a row. */
  children: (row: Row) => ReactNode;
}

/** The body of a table that may have thousands of equally high rows. Only rows near the visible ones are rendered. */
export function VirtualRows<Row extends { id: string }>({
  rows,
  headerRowCount,
  className,
  printsAllRows = false,
  onRowClick,
  children,
}: VirtualRowsProps<Row>) {
  const isPrinting = useIsPrinting();
  const { rowIndexes, rowHeight, bodyProps } = useVirtualRows(rows, printsAllRows && isPrinting);
  return (
    <tbody {...bodyProps} className={className}>
      {rowIndexes.map((rowIndex, index) => (
        <Fragment key={rows[rowIndex].id}>
          <RowGap height={(rowIndex - (rowIndexes[index - 1] ?? -1) - 1) * rowHeight} />
          <TableRow
            row={rows[rowIndex]}
            number={rowIndex + 1 + headerRowCount}
            cells={children}
            onClick={onRowClick}
          />
        </Fragment>
      ))}
      <RowGap height={(rows.length - 1 - (rowIndexes.at(-1) ?? -1)) * rowHeight} />
    </tbody>
  );
}

/** Takes the space of rows that aren't rendered. */
const RowGap = ({ height }: { height: number }) => height > 0 && <tr aria-hidden style={{ height }} />;

interface TableRowProps<Row> {
  row: Row;
  number: number;
  cells: (row: Row) => ReactNode;
  onClick?: (row: Row) => void;
}

/** Memoized, so that a row isn't rendered again when others are added or removed. */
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
