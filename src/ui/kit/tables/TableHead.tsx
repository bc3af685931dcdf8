import type { ReactNode } from "react";
import { cn } from "@/ui/kit/cn";
import type { TableColumn } from "./DataTable";
import type { ColumnPlace } from "./useColumnPlaces";

interface TableHeadProps<T> {
  columns: readonly TableColumn<T>[];
  places: readonly ColumnPlace[];
  classOf: (column: TableColumn<T>, index: number) => string;
  /** What stands above a column. */
  children: (column: TableColumn<T>) => ReactNode;
}

/** The columns' widths and headings, in two rows when some of them share one. */
export function TableHead<T>({ columns, places, classOf, children }: TableHeadProps<T>) {
  const hasGroups = columns.some(({ group }) => group);
  const height = hasGroups ? "h-7.5" : "h-9.5";
  const heading = (column: TableColumn<T>, index: number) => (
    <th
      key={places[index].key}
      rowSpan={hasGroups && !column.group ? 2 : undefined}
      className={cn(
        "text-left font-semibold text-[11.5px] text-subtle",
        column.group ? "top-7.5" : "top-0",
        column.pinned ? "z-3" : "sticky z-2",
        height,
        classOf(column, index),
        column.headClass,
      )}
      style={{ left: places[index].left, right: places[index].right }}
    >
      {children(column)}
    </th>
  );

  return (
    <>
      <colgroup>
        {places.map(({ key, width }, index) => (
          // The last one takes what rounding has left.
          <col key={key} style={index === places.length - 1 ? undefined : { width }} />
        ))}
      </colgroup>
      <thead>
        <tr>
          {columns.map((column, index) => {
            const { group } = column;
            if (!group) return heading(column, index);
            if (group === columns[index - 1]?.group) return null;
            return (
              <th
                key={group}
                scope="colgroup"
                colSpan={columns.filter((other) => other.group === group).length}
                className={cn(
                  "sticky top-0 z-2 font-semibold text-[11.5px] text-subtle",
                  height,
                  classOf(column, index),
                  "border-b-0 px-1! text-center!",
                )}
              >
                <span className="block truncate border-subtle border-b leading-6">{group}</span>
              </th>
            );
          })}
        </tr>
        {hasGroups && <tr>{columns.map((column, index) => column.group && heading(column, index))}</tr>}
      </thead>
    </>
  );
}
