import {
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  type RefObject,
  useCallback,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { useTabState } from "@/ui/navigation/useTabState";
import { Checkbox } from "./Checkbox";
import { cn } from "./cn";
import { type Pagination, TablePager } from "./TablePager";

/** One row as its cells see it. */
export interface TableRow<T> {
  record: T;
  selected: boolean;
  select: (selected: boolean) => void;
}

/** A column shows one field of the record as text, or whatever its `cell` draws. */
export type TableColumn<T> = {
  header: ReactNode;
  cell?: (row: TableRow<T>) => ReactNode;
  /** Width in pixels; columns without one share what is left. */
  size?: number;
  /** For a column of buttons: a click in it doesn't open the row. */
  keepsClicks?: boolean;
} & ({ accessorKey: keyof T & string; id?: string } | { accessorKey?: undefined; id: string });

/** The ids of the selected rows, also of those on other pages and those filtered out. */
export type RowSelection = Record<string, true>;

interface DataTableProps<T> {
  columns: TableColumn<T>[];
  /** Filtered and ordered by the screen. */
  data: T[];
  /** Without it a selection follows positions, not records. */
  getRowId?: (record: T) => string;
  enableSelection?: boolean;
  /** The owner's selection, together with `onSelectionChange`; without them the table keeps its own. */
  selection?: RowSelection;
  onSelectionChange?: (selection: RowSelection) => void;
  emptyState?: ReactNode;
  pageSize?: number;
  minWidth?: number;
  /** Takes the height that its parent has left and scrolls inside. */
  fillHeight?: boolean;
  rowHeight?: number;
  onRowClick?: (record: T) => void;
  /** How many leading columns stay in place when the table scrolls sideways, the selection's included. */
  pinnedColumns?: number;
  /** Keeps page and page size in the navigation entry under this key. */
  persistKey?: string;
  variant?: "lines" | "cards";
}

const SELECTION = "__select";

/** The page in sight. When the number of rows changes, another question was asked: it starts at the first page. */
function usePagination(rowCount: number, pageSize: number, persistKey?: string) {
  const [own, setOwn] = useState<Pagination>({ pageIndex: 0, pageSize });
  const [kept, setKept] = useTabState<Pagination>(persistKey ?? "", { pageIndex: 0, pageSize });
  const pagination = persistKey ? kept : own;
  const setPagination = persistKey ? setKept : setOwn;

  const countBefore = useRef(rowCount);
  useLayoutEffect(() => {
    if (rowCount === countBefore.current) return;
    countBefore.current = rowCount;
    if (pagination.pageIndex > 0) setPagination({ ...pagination, pageIndex: 0 });
  }, [rowCount, pagination, setPagination]);

  useLayoutEffect(() => {
    setOwn((before) => (before.pageSize === pageSize ? before : { ...before, pageSize }));
  }, [pageSize]);

  const lastPage = Math.max(0, Math.ceil(rowCount / pagination.pageSize) - 1);
  return [{ ...pagination, pageIndex: Math.min(pagination.pageIndex, lastPage) }, setPagination] as const;
}

/**
 * Measures the head cells that get the returned ref, and tells the cells below the scroller how far from the left
 * each column begins: `--pin-0`, `--pin-1` and so on.
 */
function usePinOffsets(scroller: RefObject<HTMLElement | null>) {
  const [observer] = useState(
    () =>
      new ResizeObserver(([{ target }]) => {
        let left = 0;
        for (const [index, cell] of [...(target.parentElement?.children ?? [])].entries()) {
          scroller.current?.style.setProperty(`--pin-${index}`, `${left}px`);
          left += cell.getBoundingClientRect().width;
        }
      }),
  );
  return useCallback(
    (cell: HTMLTableCellElement) => {
      observer.observe(cell);
      return () => observer.unobserve(cell);
    },
    [observer],
  );
}

/** The field that a column without a renderer shows. Its name may hold a dot and is no path. */
function textOf<T>(record: T, { accessorKey }: TableColumn<T>) {
  const value = accessorKey && record[accessorKey];
  return value === undefined || value === null ? null : String(value);
}

/** Makes a row open its record, by mouse and by keyboard. */
const opens = (open: () => void) => ({
  tabIndex: 0,
  onClick: (event: MouseEvent<HTMLElement>) => {
    // A click in a dialog or menu of one of its cells arrives here too, from elsewhere in the page.
    if (event.currentTarget.contains(event.target as Node)) open();
  },
  onKeyDown: (event: KeyboardEvent) => {
    if (event.key === "Enter" && event.target === event.currentTarget) open();
  },
});

/** A click beside a checkbox or button missed it, and doesn't mean the row. */
const keepsClicks = { onClick: (event: MouseEvent) => event.stopPropagation() };

const LOOKS = {
  lines: {
    card: "overflow-hidden rounded-card border border-faint bg-card shadow-card in-data-card:rounded-none in-data-card:border-0 in-data-card:border-t in-data-card:shadow-none",
    // The head's band goes on above the scroll bar.
    scroller:
      "bg-[linear-gradient(var(--surface-tint)_37px,var(--border-faint)_37px_38px,transparent_38px)] border-b border-faint",
    table: "border-spacing-0",
    head: "border-b border-faint bg-tint",
    cell: "border-b border-faintest bg-card group-last/row:border-b-0 group-hover/row:bg-tint",
  },
  cards: {
    card: "",
    scroller: "",
    table: "-mt-2.5 border-spacing-x-0 border-spacing-y-2.5",
    head: "bg-tint in-data-card:bg-card",
    cell: "bg-header first:rounded-l-card last:rounded-r-card group-hover/row:bg-search",
  },
};

/** The one list table: it draws and pages what the screen has loaded, filtered and ordered. */
export function DataTable<T>({
  columns,
  data,
  getRowId,
  enableSelection = false,
  selection,
  onSelectionChange,
  emptyState,
  pageSize = 25,
  minWidth,
  fillHeight = false,
  rowHeight = 52,
  onRowClick,
  pinnedColumns = 0,
  persistKey,
  variant = "lines",
}: DataTableProps<T>) {
  const ownSelection = useState<RowSelection>({});
  const [selected, setSelected] =
    selection && onSelectionChange ? [selection, onSelectionChange] : ownSelection;

  const [pagination, setPagination] = usePagination(data.length, pageSize, persistKey);
  const first = pagination.pageIndex * pagination.pageSize;
  const rows = data.slice(first, first + pagination.pageSize).map((record, index) => ({
    id: getRowId?.(record) ?? String(first + index),
    record,
  }));

  const select = (ids: string[], on: boolean) => {
    const next = { ...selected };
    for (const id of ids) {
      if (on) next[id] = true;
      else delete next[id];
    }
    setSelected(next);
  };
  const selectedHere = rows.filter(({ id }) => selected[id]).length;

  const selectionColumn: TableColumn<T> = {
    id: SELECTION,
    size: 40,
    keepsClicks: true,
    header: (
      <Checkbox
        aria-label="Select all rows"
        checked={selectedHere > 0 && (selectedHere === rows.length || "indeterminate")}
        onCheckedChange={(on) =>
          select(
            rows.map(({ id }) => id),
            on,
          )
        }
      />
    ),
    cell: (row) => <Checkbox aria-label="Select row" checked={row.selected} onCheckedChange={row.select} />,
  };
  const shownColumns = enableSelection ? [selectionColumn, ...columns] : columns;

  const scroller = useRef<HTMLDivElement>(null);
  const measure = usePinOffsets(scroller);
  const look = LOOKS[variant];
  /** The classes that head and body cells of one column share. */
  const place = (column: TableColumn<T>, index: number) =>
    cn(
      column.id === SELECTION ? "pl-4" : "px-3.5",
      index < pinnedColumns && "sticky",
      index === pinnedColumns - 1 && "border-r border-r-faint",
    );
  const left = (index: number) => (index < pinnedColumns ? `var(--pin-${index})` : undefined);

  return (
    <div
      className={cn("isolate flex min-w-0 flex-col", fillHeight ? "min-h-60 flex-1" : "shrink-0", look.card)}
    >
      <div
        ref={scroller}
        className={cn("flex min-h-0 flex-1 scroll-pt-10 flex-col overflow-auto", look.scroller)}
        // What gets the focus isn't left behind the pinned columns.
        style={{ scrollPaddingLeft: `var(--pin-${pinnedColumns})` }}
      >
        <table className={cn("w-full border-separate", look.table)} style={{ minWidth }}>
          <thead>
            <tr>
              {shownColumns.map((column, index) => (
                <th
                  key={column.id ?? column.accessorKey}
                  ref={index < pinnedColumns ? measure : undefined}
                  className={cn(
                    "top-0 h-9.5 whitespace-nowrap text-left font-semibold text-[11.5px] text-subtle",
                    index < pinnedColumns ? "z-3" : "sticky z-2",
                    look.head,
                    place(column, index),
                  )}
                  style={{ width: column.size, left: left(index) }}
                >
                  {column.header}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {rows.map(({ id, record }) => {
              const row = {
                record,
                selected: selected[id] === true,
                select: (on: boolean) => select([id], on),
              };
              return (
                <tr
                  key={id}
                  className={cn("group/row focus-visible:outline-none", onRowClick && "cursor-pointer")}
                  style={{ height: rowHeight }}
                  aria-selected={enableSelection ? row.selected : undefined}
                  {...(onRowClick && opens(() => onRowClick(record)))}
                >
                  {shownColumns.map((column, index) => (
                    <td
                      key={column.id ?? column.accessorKey}
                      className={cn(
                        "overflow-hidden text-ellipsis whitespace-nowrap group-focus-visible/row:shadow-[inset_0_2px_var(--brand),inset_0_-2px_var(--brand)] group-aria-selected/row:bg-brand-tint",
                        index < pinnedColumns && "z-1",
                        look.cell,
                        place(column, index),
                      )}
                      style={{ maxWidth: column.size ?? 360, left: left(index) }}
                      {...(column.keepsClicks && keepsClicks)}
                    >
                      {column.cell ? column.cell(row) : textOf(record, column)}
                    </td>
                  ))}
                </tr>
              );
            })}
          </tbody>
        </table>
        {rows.length === 0 && emptyState && (
          <div className="sticky left-0 grid flex-1 place-items-center">{emptyState}</div>
        )}
      </div>
      <TablePager
        {...pagination}
        rowCount={data.length}
        selectedCount={enableSelection ? Object.keys(selected).length : 0}
        onChange={(next) => {
          setPagination(next);
          scroller.current?.scrollTo({ top: 0 });
        }}
      />
    </div>
  );
}
