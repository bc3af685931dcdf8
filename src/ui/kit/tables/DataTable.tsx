import type { MouseEvent, ReactNode } from "react";
import { Fragment, useLayoutEffect, useRef, useState } from "react";
import { cn } from "@/ui/kit/cn";
import { isSecondPress } from "@/ui/kit/doubleClicks";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { TableHead } from "./TableHead";
import { type Page, TablePager } from "./TablePager";
import { useColumnPlaces } from "./useColumnPlaces";
import { useRowFocus } from "./useRowFocus";

/** `columns.tsx` has ready ones. */
export interface TableColumn<T> {
  /** Tells it from the others of its group as well. */
  header: string;
  cell: (record: T) => ReactNode;
  /** In pixels, or more where its longest text takes more. */
  width: number;
  /** For figures and codes, which aren't shortened: the longest of all records. */
  longest?: (records: readonly T[]) => string;
  /** Takes its share of the room that the table has left. */
  grows?: boolean;
  /** Stays in sight when the table scrolls sideways. At the end only the last columns do, which can't grow. */
  pinned?: boolean | "end";
  /** Numbers stand at the right, digit under digit. */
  numeric?: boolean;
  /** For a column of buttons: a click in it doesn't open the row. */
  keepsClicks?: boolean;
  /** What the row of totals says of all records, also of those on other pages. */
  total?: (records: readonly T[]) => ReactNode;
  /** For a header that stands out. */
  headClass?: string;
  /** Heads all neighbours that name it too. */
  group?: string;
}

interface DataTableProps<T> {
  columns: TableColumn<T>[];
  /** Filtered and ordered by the screen. */
  data: readonly T[];
  /** What the data is narrowed by, for a table that keeps its page itself: other rows begin at the first. */
  narrowedBy?: string | null;
  /** The ids of the selected records. With them the rows get boxes to tick. */
  selection?: ReadonlySet<string>;
  onSelectionChange?: (selection: ReadonlySet<string>) => void;
  /** Where the owner keeps it; else the table does. Another object shows other rows, from the first of them. */
  page?: Page;
  onPageChange?: (page: Page) => void;
  emptyState?: ReactNode;
  /** Takes the height that its parent has left and scrolls inside. */
  fillHeight?: boolean;
  /** Does without its foot while all rows are in sight. */
  isPlain?: boolean;
  rowHeight?: number;
  /** For a table of many columns: they stand closer. */
  isDense?: boolean;
  onRowClick?: (record: T) => void;
  /** What stands below a row that is open. */
  detailsOf?: (record: T) => ReactNode;
  /** What the row of totals opens. For the keyboard one of its cells has a button, which needs no handler of its own. */
  onTotalsClick?: () => void;
  variant?: "lines" | "cards";
}

const PAGE_SIZE = 25;

/** A click in a dialog or menu of a row arrives there too, from elsewhere in the page; and to mark a text isn't to open. */
const isMeant = ({ currentTarget, target }: MouseEvent) =>
  currentTarget.contains(target as Node) &&
  document.getSelection()?.isCollapsed !== false &&
  !isSecondPress();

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
    row: "",
    cell: "border-b border-faintest bg-card group-last/row:border-b-0 group-hover/row:bg-tint",
  },
  cards: {
    card: "",
    scroller: "",
    table: "-mt-2.5 border-spacing-x-0 border-spacing-y-2.5 short:-mt-1.5 short:border-spacing-y-1.5",
    head: "bg-tint in-data-card:bg-card",
    // Else one alone would be in sight.
    row: "short:h-12!",
    cell: "border-faint border-y bg-card first:rounded-l-card first:border-l last:rounded-r-card last:border-r group-hover/row:bg-header in-data-card:bg-header in-data-card:group-hover/row:bg-search",
  },
};

/** The one list table: it draws and pages what the screen has loaded, filtered and ordered. */
export function DataTable<T extends { id: string }>({
  columns,
  data,
  narrowedBy,
  selection,
  onSelectionChange,
  emptyState,
  fillHeight = false,
  isPlain = false,
  rowHeight = 52,
  isDense = false,
  onRowClick,
  detailsOf,
  onTotalsClick,
  variant = "lines",
  ...owner
}: DataTableProps<T>) {
  const [ownPage, setOwnPage] = useState<Page>({ pageIndex: 0, pageSize: PAGE_SIZE });
  const [narrowed, setNarrowed] = useState(narrowedBy);
  if (narrowedBy !== narrowed) {
    setNarrowed(narrowedBy);
    setOwnPage({ ...ownPage, pageIndex: 0 });
  }
  const { page = ownPage, onPageChange = setOwnPage } = owner;
  const { pageSize } = page;
  // The last rows may have gone meanwhile.
  const pageIndex = Math.min(page.pageIndex, Math.max(0, Math.ceil(data.length / pageSize) - 1));
  const rows = data.slice(pageIndex * pageSize, (pageIndex + 1) * pageSize);

  const select = (records: readonly T[], on: boolean) => {
    const next = new Set(selection);
    for (const { id } of records) {
      if (on) next.add(id);
      else next.delete(id);
    }
    onSelectionChange?.(next);
  };
  const selectedHere = rows.filter(({ id }) => selection?.has(id)).length;

  const boxes: TableColumn<T> = {
    header: "boxes",
    width: 40,
    pinned: columns.some(({ pinned }) => pinned === true),
    keepsClicks: true,
    cell: (record) => (
      <Checkbox
        aria-label="Select row"
        checked={selection?.has(record.id) === true}
        onCheckedChange={(on) => select([record], on)}
      />
    ),
  };
  const shownColumns = selection ? [boxes, ...columns] : columns;
  const { places, narrowest, pinnedWidth } = useColumnPlaces(shownColumns, data, isDense ? 18 : undefined);
  const lastPinned = shownColumns.findLastIndex(({ pinned }) => pinned === true);
  const look = LOOKS[variant];
  /** The classes that all cells of one column share. */
  const place = (column: TableColumn<T>, index: number) =>
    cn(
      "overflow-hidden text-ellipsis whitespace-nowrap",
      column === boxes ? "pl-4" : isDense ? "px-2 first:pl-4" : "px-3.5",
      column.numeric && "text-right",
      column.pinned && "sticky",
      // Only once something has gone under it.
      index === lastPinned &&
        "border-r border-r-transparent [@container_scroll-state(scrollable:left)]:border-r-faint",
      column.pinned &&
        index > 0 &&
        !shownColumns[index - 1].pinned &&
        "border-l border-l-transparent [@container_scroll-state(scrollable:right)]:border-l-faint",
    );

  const scroller = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each page begins at its top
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
        look.card,
      )}
    >
      <div
        ref={scroller}
        className={cn(
          "flex min-h-0 flex-1 scroll-pt-10 flex-col overflow-auto [container-type:inline-size_scroll-state]",
          fillHeight && "[scrollbar-gutter:stable]",
          // There is nothing beside the head to go to, nor a row for the focus to go there.
          rows.length === 0 && "overflow-x-hidden",
          look.scroller,
        )}
        // What gets the focus isn't left behind the pinned columns.
        style={{ scrollPaddingLeft: pinnedWidth }}
      >
        <table
          className={cn("w-full table-fixed border-separate", look.table)}
          style={{ minWidth: narrowest }}
        >
          <TableHead
            columns={shownColumns}
            places={places}
            classOf={(column, index) => cn(look.head, place(column, index))}
          >
            {(column) =>
              column === boxes ? (
                <Checkbox
                  aria-label="Select all rows"
                  disabled={rows.length === 0}
                  checked={selectedHere > 0 && (selectedHere === rows.length || "indeterminate")}
                  onCheckedChange={(on) => select(rows, on)}
                />
              ) : (
                column.header
              )
            }
          </TableHead>
          <tbody ref={rowFocus.body}>
            {rows.map((record, rowIndex) => {
              const isSelected = selection?.has(record.id);
              const details = detailsOf?.(record);
              return (
                <Fragment key={record.id}>
                  <tr
                    className={cn(
                      "group/row focus-visible:outline-none",
                      look.row,
                      onRowClick && "cursor-pointer",
                    )}
                    style={{ height: rowHeight }}
                    aria-selected={details ? true : isSelected}
                    onClick={(event) => isMeant(event) && onRowClick?.(record)}
                    {...rowFocus.row(rowIndex, {
                      Enter: () => onRowClick?.(record),
                      " ": () => selection && select([record], !isSelected),
                    })}
                  >
                    {shownColumns.map((column, index) => (
                      <td
                        key={places[index].key}
                        className={cn(
                          "group-focus-visible/row:shadow-[inset_0_2px_var(--brand),inset_0_-2px_var(--brand)] group-aria-selected/row:bg-brand-tint",
                          column.pinned && "z-1",
                          look.cell,
                          place(column, index),
                        )}
                        style={{ left: places[index].left, right: places[index].right }}
                        {...(column.keepsClicks && keepsClicks)}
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
                onClick={(event) => isMeant(event) && onTotalsClick?.()}
              >
                {shownColumns.map((column, index) => (
                  <td
                    key={places[index].key}
                    className={cn(
                      "bottom-0 h-10 border-faint border-t bg-card font-semibold text-primary",
                      column.pinned ? "z-3" : "sticky z-2",
                      place(column, index),
                    )}
                    style={{ left: places[index].left, right: places[index].right }}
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
      {!(isPlain && data.length <= Math.min(pageSize, PAGE_SIZE)) && (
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
