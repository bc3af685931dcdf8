import { createContext, type FocusEvent, type KeyboardEvent, type ReactNode, use, useRef } from "react";
import { cn } from "@/ui/kit/cn";
import { VirtualRows } from "./VirtualRows";

export interface LeadColumn {
  label: string;
  /** In pixels. */
  width: number;
}

export interface PeriodColumn {
  key: string;
  label: string;
  /** In pixels. */
  width?: number;
}

export interface PeriodGroup {
  label: string;
  tone: keyof typeof GROUP_TONE;
  columns: readonly PeriodColumn[];
}

export interface CellBadge {
  label: string;
  tone?: keyof typeof CELL_TONE;
}

const DEFAULT_PERIOD_WIDTH = 96;
const HEAD_ROWS = 2;

const GROUP_TONE = {
  brand: "bg-brand-tint text-brand",
  warning: "bg-warning-soft text-warning",
};

const CELL_TONE = {
  brand: "border-brand-tint bg-brand-tint text-brand",
  success: "border-success-tint bg-success-tint text-success",
  warning: "border-warning-tint bg-warning-tint text-warning",
  danger: "border-danger-tint bg-danger-tint text-danger",
  neutral: "border-faint bg-header text-muted",
};

/** The distance of each lead column from the left edge, in pixels. */
const LeadOffsets = createContext<readonly number[]>([]);

const LEAD_CELL_CLASSES = "sticky z-1 border-faint border-r bg-card px-4 text-left";
const HEADER_CLASSES = "h-[34px] border-faint border-b";

interface PeriodMatrixGridProps<Row> {
  leadColumns: readonly LeadColumn[];
  groups: readonly PeriodGroup[];
  rows: readonly Row[];
  /**
   * Renders a row: a `LeadCell` for each lead column, then a `Cell` for each period column. All rows must be equally
   * high.
   */
  children: (row: Row) => ReactNode;
}

/**
 * A table with services or returns as rows, and the periods of a year as columns. The lead columns stay visible when it
 * scrolls sideways. Only rows near the visible ones are rendered, because there may be thousands.
 */
export function PeriodMatrixGrid<Row extends { id: string }>({
  leadColumns,
  groups,
  rows,
  children,
}: PeriodMatrixGridProps<Row>) {
  let leadWidth = 0;
  const offsets = leadColumns.map(({ width }) => {
    leadWidth += width;
    return leadWidth - width;
  });
  const periodsWidth = groups
    .flatMap(({ columns }) => columns)
    .reduce((sum, { width = DEFAULT_PERIOD_WIDTH }) => sum + width, 0);
  const singleTabStop = useSingleTabStop();

  return (
    <div className="relative isolate flex min-h-0 flex-col overflow-clip rounded-card border border-faint bg-card shadow-card in-data-card:rounded-none in-data-card:border-0 in-data-card:border-t in-data-card:shadow-none">
      <section
        aria-label="Periods"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the focus moves on to a button in the grid, or the arrow keys scroll it
        tabIndex={0}
        {...singleTabStop}
        className="peer min-h-0 overflow-auto outline-none"
        // A focused cell is scrolled out from behind the lead columns and the header.
        style={{ scrollPadding: `68px 0 0 ${leadWidth}px` }}
      >
        <table
          onKeyDown={moveFocusByArrowKey}
          aria-rowcount={rows.length + HEAD_ROWS}
          className="table-fixed border-separate border-spacing-0"
          style={{ width: leadWidth + periodsWidth }}
        >
          <colgroup>
            {leadColumns.map(({ label, width }) => (
              <col key={label} style={{ width }} />
            ))}
            {groups.map((group, groupIndex) =>
              group.columns.map(({ key, width = DEFAULT_PERIOD_WIDTH }, index) => (
                <col
                  key={`${group.label} ${key}`}
                  // Draws a line between groups, so that the cells don't need a border.
                  className={cn(
                    groupIndex > 0 &&
                      index === 0 &&
                      "bg-[linear-gradient(to_right,var(--border-faint)_1px,transparent_1px)]",
                  )}
                  style={{ width }}
                />
              )),
            )}
          </colgroup>
          <thead className="sticky top-0 z-2 text-[11.5px]">
            <tr aria-rowindex={1}>
              {leadColumns.map(({ label }, index) => (
                <th
                  key={label}
                  scope="col"
                  className={cn(
                    LEAD_CELL_CLASSES,
                    HEADER_CLASSES,
                    "font-semibold text-subtle uppercase tracking-[0.06em]",
                  )}
                  style={{ left: offsets[index] }}
                >
                  {label}
                </th>
              ))}
              {groups.map(({ label, tone, columns }, index) => (
                <th
                  key={label}
                  scope="colgroup"
                  colSpan={columns.length}
                  className={cn(
                    HEADER_CLASSES,
                    "px-2 font-bold text-tiny uppercase tracking-[0.06em]",
                    index > 0 && "border-l",
                    GROUP_TONE[tone],
                  )}
                >
                  {/* The group's name stays visible while its periods scroll. */}
                  <span className="sticky right-4 inline-block" style={{ left: leadWidth + 16 }}>
                    {label}
                  </span>
                </th>
              ))}
            </tr>
            <tr aria-rowindex={2}>
              {leadColumns.map(({ label }, index) => (
                <td
                  key={label}
                  className={cn(LEAD_CELL_CLASSES, HEADER_CLASSES)}
                  style={{ left: offsets[index] }}
                />
              ))}
              {groups.map((group, groupIndex) =>
                group.columns.map(({ key, label }, index) => (
                  <th
                    key={`${group.label} ${key}`}
                    scope="col"
                    className={cn(
                      HEADER_CLASSES,
                      "bg-card px-1 font-medium text-faint",
                      groupIndex > 0 && index === 0 && "border-l",
                    )}
                  >
                    {label}
                  </th>
                )),
              )}
            </tr>
          </thead>
          <LeadOffsets value={offsets}>
            <VirtualRows
              rows={rows}
              headerRowCount={HEAD_ROWS}
              className="[&>tr:last-child>:is(td,th)]:border-b-0"
            >
              {children}
            </VirtualRows>
          </LeadOffsets>
        </table>
      </section>
      {/* The focus ring. The section's own outline would be covered by the pinned cells. */}
      <div className="pointer-events-none absolute inset-0 z-3 rounded-[inherit] hidden border-2 border-brand peer-focus-visible:block" />
    </div>
  );
}

const ARROW_DIRECTIONS: Record<string, { rows: number; columns: number } | undefined> = {
  ArrowUp: { rows: -1, columns: 0 },
  ArrowDown: { rows: 1, columns: 0 },
  ArrowLeft: { rows: 0, columns: -1 },
  ArrowRight: { rows: 0, columns: 1 },
};

const BUTTONS = "button:enabled";

/**
 * The Tab key stops only once in the grid, which may have thousands of cells: at the button that was used last, or at
 * the first visible one. For this, `LeadCell` and `Cell` give their buttons a `tabIndex` of -1.
 */
function useSingleTabStop() {
  const lastFocused = useRef<HTMLElement>(null);
  return {
    onFocus: ({ currentTarget: matrix, target }: FocusEvent<HTMLElement>) => {
      if (target !== matrix) {
        lastFocused.current = target;
        // While a button has the focus, Shift+Tab must leave the grid instead of focusing the grid itself.
        target.tabIndex = 0;
        matrix.tabIndex = -1;
      } else if (matrix.matches(":focus-visible")) {
        const top = matrix.querySelector("thead")!.getBoundingClientRect().bottom;
        const firstVisible = [...matrix.querySelectorAll<HTMLElement>(`tbody ${BUTTONS}`)].find(
          (button) => button.getBoundingClientRect().top >= top,
        );
        (lastFocused.current?.isConnected ? lastFocused.current : firstVisible)?.focus();
      }
    },
    onBlur: ({ currentTarget: matrix, target }: FocusEvent<HTMLElement>) => {
      if (target === matrix) return;
      target.tabIndex = -1;
      matrix.tabIndex = 0;
    },
  };
}

/** Moves the focus to the next button in the arrow's direction. Without such a button, the browser scrolls. */
function moveFocusByArrowKey(event: KeyboardEvent<HTMLTableElement>) {
  const direction = ARROW_DIRECTIONS[event.key];
  const from = (event.target as Element).closest<HTMLTableCellElement>("td, th");
  if (!direction || !from) return;
  const { rows } = event.currentTarget;
  let row = (from.parentElement as HTMLTableRowElement).rowIndex;
  let column = from.cellIndex;
  let cell: HTMLTableCellElement | undefined;
  do {
    row += direction.rows;
    column += direction.columns;
    cell = rows[row]?.cells[column];
    const button = cell?.querySelector<HTMLElement>(BUTTONS);
    if (button) {
      event.preventDefault();
      return button.focus();
    }
  } while (cell);
}

/** The heading of a row. It stays visible when the grid scrolls sideways. */
export function LeadCell({ children }: { children: ReactNode }) {
  const offsets = use(LeadOffsets);
  return (
    <th
      scope="row"
      ref={(cell) => {
        if (!cell) return;
        cell.style.left = `${offsets[cell.cellIndex]}px`;
        for (const button of cell.querySelectorAll("button")) {
          if (button !== document.activeElement) button.tabIndex = -1;
        }
      }}
      className={cn(LEAD_CELL_CLASSES, "border-b border-b-faintest pt-[9px] pb-2 font-normal")}
    >
      {children}
    </th>
  );
}

interface CellProps {
  badge?: CellBadge;
  onClick?: () => void;
}

/** The cell of one period. It shows a dash if it has no badge. */
export function Cell({ badge, onClick }: CellProps) {
  const classes = badge
    ? `rounded-[6px] border px-[7px] font-semibold text-[10.5px] leading-5 tracking-[0.01em] ${CELL_TONE[badge.tone ?? "brand"]}`
    : "px-3 py-1 text-ghost";
  const text = badge?.label ?? "—";

  return (
    <td className="border-faintest border-b px-1 text-center">
      {onClick ? (
        <button
          type="button"
          tabIndex={-1}
          onClick={onClick}
          className={cn("whitespace-nowrap", classes, badge ? "hover:opacity-75" : "hover:text-muted")}
        >
          {text}
        </button>
      ) : (
        <span className={cn("inline-block whitespace-nowrap", classes)}>{text}</span>
      )}
    </td>
  );
}
