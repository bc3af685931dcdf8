import type { MouseEvent, ReactNode } from "react";
import { Fragment, useLayoutEffect, useRef, useState } from "react";
import { cn } from "@/ui/kit/cn";
import { isRepeatedClick } from "@/ui/kit/doubleClicks";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { TableHead } from "./TableHead";
import { type Page, TablePager } from "./TablePager";
import { useColumnLayout } from "./useColumnLayout";
import { useRowFocus } from "./useRowFocus";

/** `columns.tsx` creates the usual kinds of columns. */
export interface TableColumn<T> {
  /** The heading. It must be unique within the column's `group`. */
  header: string;
  cell: (record: T) => ReactNode;
  /** The minimum width in pixels. `longestText` and `grows` can make the column wider. */
  width: number;
  /** Returns the longest text of all records, so that no cell is truncated. For numbers and codes. */
  longestText?: (records: readonly T[]) => string;
  /** The column gets a share of the table's remaining width. */
  grows?: boolean;
  /**
   * The column stays visible when the table scrolls sideways: `true` at the left edge, "end" at the right edge. Only
   * the last columns can be "end", and they can't grow.
   */
  pinned?: boolean | "end";
  /** Aligns numbers to the right. */
  numeric?: boolean;
  /** For columns with buttons: a click in the cell doesn't open the row. */
  blocksRowClick?: boolean;
  /** Renders the cell of the totals row, from the records of all pages. */
  total?: (records: readonly T[]) => ReactNode;
  headerClass?: string;
  /** Neighbouring columns with the same `group` share this heading. */
  group?: string;
}

interface DataTableProps<T> {
  columns: TableColumn<T>[];
  /** Already filtered and sorted by the screen. */
  data: readonly T[];
  /** The current filters as a text. When it changes, the table returns to its first page. Not needed with `page`. */
  filterKey?: string | null;
  /** The ids of the selected records. If present, each row gets a checkbox. */
  selection?: ReadonlySet<string>;
  onSelectionChange?: (selection: ReadonlySet<string>) => void;
  /** The current page, if the owner stores it. A new `page` object scrolls the table back to its top. */
  page?: Page;
  onPageChange?: (page: Page) => void;
  emptyState?: ReactNode;
  /** The table takes the remaining height of its parent, and scrolls inside. */
  fillHeight?: boolean;
  /** Hides the pager while all rows fit on one page. */
  hidesUnneededPager?: boolean;
  rowHeight?: number;
  /** Reduces the space between columns, for tables with many of them. */
  isDense?: boolean;
  onRowClick?: (record: T) => void;
  /** Renders details below a row. The row is closed if this returns nothing. */
  renderDetails?: (record: T) => ReactNode;
  /**
   * Called when the user clicks the totals row. For keyboard users, one of its cells must contain a button, which needs
   * no `onClick`.
   */
  onTotalsClick?: () => void;
  variant?: "lines" | "cards";
}

const PAGE_SIZE = 25;

/** Ignores clicks in a row's dialogs and menus, which React passes on to the row, and clicks that select text. */
const isRowClick = ({ currentTarget, target }: MouseEvent) =>
  currentTarget.contains(target as Node) &&
  document.getSelection()?.isCollapsed !== false &&
  !isRepeatedClick();

/** A click that just misses a checkbox or button must not open the row. */
const stopClicks = { onClick: (event: MouseEvent) => event.stopPropagation() };

const VARIANT_CLASSES = {
  lines: {
    card: "overflow-hidden rounded-card border border-faint bg-card shadow-card in-data-card:rounded-none in-data-card:border-0 in-data-card:border-t in-data-card:shadow-none",
    // Continues the header's background above the scroll bar.
    scroller:
      "bg-[linear-gradient(var(--surface-tint)_37px,var(--border-faint)_37px_38px,transparent_38px)] border-b border-faint",
    table: "border-spacing-0",
    head: "border-b border-faint bg-tint",
    row: "",
    cell: "border-b border-faintest bg-card group-last/row:border-b-0 group-hover/row:bg-tint",
  },
  cards: {
    card: "",
    scroller: "",
    table: "-mt-2.5 border-spacing-x-0 border-spacing-y-2.5 short:-mt-1.5 short:border-spacing-y-1.5",
    head: "bg-tint in-data-card:bg-card",
    // With higher rows, a low window would show only one of them.
    row: "short:h-12!",
    cell: "border-faint border-y bg-card first:rounded-l-card first:border-l last:rounded-r-card last:border-r group-hover/row:bg-header in-data-card:bg-header in-data-card:group-hover/row:bg-search",
  },
};

/** The table of all list screens. It shows one page of the records. */
export function DataTable<T extends { id: string }>({
  columns,
  data,
  filterKey,
  selection,
  onSelectionChange,
  emptyState,
  fillHeight = false,
  hidesUnneededPager = false,
  rowHeight = 52,
  isDense = false,
  onRowClick,
  renderDetails,
  onTotalsClick,
  variant = "lines",
  ...pageProps
}: DataTableProps<T>) {
  const [ownPage, setOwnPage] = useState<Page>({ pageIndex: 0, pageSize: PAGE_SIZE });
  const [lastFilterKey, setLastFilterKey] = useState(filterKey);
  if (filterKey !== lastFilterKey) {
    setLastFilterKey(filterKey);
    setOwnPage({ ...ownPage, pageIndex: 0 });
  }
  const { page = ownPage, onPageChange = setOwnPage } = pageProps;
  const { pageSize } = page;
  // The current page may not exist any more after records were deleted.
  const pageIndex = Math.min(page.pageIndex, Math.max(0, Math.ceil(data.length / pageSize) - 1));
  const rows = data.slice(pageIndex * pageSize, (pageIndex + 1) * pageSize);

  const setSelected = (records: readonly T[], on: boolean) => {
    const next = new Set(selection);
    for (const { id } of records) {
      if (on) next.add(id);
      else next.delete(id);
    }
    onSelectionChange?.(next);
  };
  const selectedOnPage = rows.filter(({ id }) => selection?.has(id)).length;

  const checkboxColumn: TableColumn<T> = {
    header: "boxes",
    width: 40,
    pinned: columns.some(({ pinned }) => pinned === true),
    blocksRowClick: true,
    cell: (record) => (
      <Checkbox
        aria-label="Select row"
        checked={selection?.has(record.id) === true}
        onCheckedChange={(on) => setSelected([record], on)}
      />
    ),
  };
  const shownColumns = selection ? [checkboxColumn, ...columns] : columns;
  const { layouts, minWidth, pinnedWidth } = useColumnLayout(shownColumns, data, isDense ? 18 : undefined);
  const lastPinned = shownColumns.findLastIndex(({ pinned }) => pinned === true);
  const variantClasses = VARIANT_CLASSES[variant];
  /** Returns the classes of all cells in a column, including the header. */
  const cellClasses = (column: TableColumn<T>, index: number) =>
    cn(
      "overflow-hidden text-ellipsis whitespace-nowrap",
      column === checkboxColumn ? "pl-4" : isDense ? "px-2 first:pl-4" : "px-3.5",
      column.numeric && "text-right",
      column.pinned && "sticky",
      // The border is only visible while other columns are scrolled behind the pinned ones.
      index === lastPinned &&
        "border-r border-r-transparent [@container_scroll-state(scrollable:left)]:border-r-faint",
      column.pinned &&
        index > 0 &&
        !shownColumns[index - 1].pinned &&
        "border-l border-l-transparent [@container_scroll-state(scrollable:right)]:border-l-faint",
    );

  const scroller = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new page scrolls to its top
  useLayoutEffect(() => {
    scroller.current?.scrollTo({ top: 0 });
  }, [page]);
  const rowFocus = useRowFocus(rows, page);
  const hasTotals = rows.length > 0 && columns.some(({ total }) => total);

  return (
    <div
      className={cn(
        "group/table isolate flex min-w-0 flex-col",
        fillHeight ? "min-h-60 flex-1 short:min-h-50" : "shrink-0",
        variantClasses.card,
      )}
    >
      <div
        ref={scroller}
        className={cn(
          "flex min-h-0 flex-1 scroll-pt-10 flex-col overflow-auto [container-type:inline-size_scroll-state]",
          fillHeight && "[scrollbar-gutter:stable]",
          // An empty table has no columns worth scrolling to, and no row for keyboard users to scroll with.
          rows.length === 0 && "overflow-x-hidden",
          variantClasses.scroller,
        )}
        // A focused element is scrolled out from behind the pinned columns.
        style={{ scrollPaddingLeft: pinnedWidth }}
      >
        <table
          className={cn("w-full table-fixed border-separate", variantClasses.table)}
          style={{ minWidth }}
        >
          <TableHead
            columns={shownColumns}
            layouts={layouts}
            getClasses={(column, index) => cn(variantClasses.head, cellClasses(column, index))}
          >
            {(column) =>
              column === checkboxColumn ? (
                <Checkbox
                  aria-label="Select all rows"
                  disabled={rows.length === 0}
                  checked={selectedOnPage > 0 && (selectedOnPage === rows.length || "indeterminate")}
                  onCheckedChange={(on) => setSelected(rows, on)}
                />
              ) : (
                column.header
              )
            }
          </TableHead>
          <tbody ref={rowFocus.body}>
            {rows.map((record, rowIndex) => {
              const isSelected = selection?.has(record.id);
              const details = renderDetails?.(record);
              return (
                <Fragment key={record.id}>
                  <tr
                    className={cn(
                      "group/row focus-visible:outline-none",
                      variantClasses.row,
                      onRowClick && "cursor-pointer",
                    )}
                    style={{ height: rowHeight }}
                    aria-selected={details ? true : isSelected}
                    onClick={(event) => isRowClick(event) && onRowClick?.(record)}
                    {...rowFocus.getRowProps(rowIndex, {
                      Enter: () => onRowClick?.(record),
                      " ": () => selection && setSelected([record], !isSelected),
                    })}
                  >
                    {shownColumns.map((column, index) => (
                      <td
                        key={layouts[index].key}
                        className={cn(
                          "group-focus-visible/row:shadow-[inset_0_2px_var(--brand),inset_0_-2px_var(--brand)] group-aria-selected/row:bg-brand-tint",
                          column.pinned && "z-1",
                          variantClasses.cell,
                          cellClasses(column, index),
                        )}
                        style={{ left: layouts[index].left, right: layouts[index].right }}
                        {...(column.blocksRowClick && stopClicks)}
                      >
                        {column.cell(record)}
                      </td>
                    ))}
                  </tr>
                  {details && (
                    <tr>
                      <td colSpan={shownColumns.length} className="border-faint border-b bg-tint p-0">
                        <div className="sticky left-0 w-[100cqw] px-4 pb-3">{details}</div>
                      </td>
                    </tr>
                  )}
                </Fragment>
              );
            })}
          </tbody>
          {hasTotals && (
            <tfoot>
              <tr
                className={cn(onTotalsClick && "cursor-pointer")}
                onClick={(event) => isRowClick(event) && onTotalsClick?.()}
              >
                {shownColumns.map((column, index) => (
                  <td
                    key={layouts[index].key}
                    className={cn(
                      "bottom-0 h-10 border-faint border-t bg-card font-semibold text-primary",
                      column.pinned ? "z-3" : "sticky z-2",
                      cellClasses(column, index),
                    )}
                    style={{ left: layouts[index].left, right: layouts[index].right }}
                  >
                    {column.total ? column.total(data) : column === columns[0] && "Total"}
                  </td>
                ))}
              </tr>
            </tfoot>
          )}
        </table>
        {rows.length === 0 && emptyState && (
          <div className="sticky left-0 grid flex-1 place-items-center">{emptyState}</div>
        )}
      </div>
      {!(hidesUnneededPager && data.length <= Math.min(pageSize, PAGE_SIZE)) && (
        <TablePager
          pageIndex={pageIndex}
          pageSize={pageSize}
          rowCount={data.length}
          selectedCount={selection?.size ?? 0}
          onChange={onPageChange}
        />
      )}
    </div>
  );
}
