import type { ReactNode } from "react";
import { cn } from "@/ui/kit/cn";
import type { TableColumn } from "./DataTable";
import type { ColumnLayout } from "./useColumnLayout";

interface TableHeadProps<T> {
  columns: readonly TableColumn<T>[];
  layouts: readonly ColumnLayout[];
  getClasses: (column: TableColumn<T>, index: number) => string;
  /** Renders the heading of a column. */
  children: (column: TableColumn<T>) => ReactNode;
}

/** The columns' widths and headings. If columns have a `group`, the header has two rows. */
export function TableHead<T>({ columns, layouts, getClasses, children }: TableHeadProps<T>) {
  const hasGroups = columns.some(({ group }) => group);
  const height = hasGroups ? "h-7.5" : "h-9.5";
  const renderHeading = (column: TableColumn<T>, index: number) => (
    <th
      key={layouts[index].key}
      rowSpan={hasGroups && !column.group ? 2 : undefined}
      className={cn(
        "text-left font-semibold text-[11.5px] text-subtle",
        column.group ? "top-7.5" : "top-0",
        column.pinned ? "z-3" : "sticky z-2",
        height,
        getClasses(column, index),
        column.headerClass,
      )}
      style={{ left: layouts[index].left, right: layouts[index].right }}
    >
      {children(column)}
    </th>
  );

  return (
    <>
      <colgroup>
        {layouts.map(({ key, width }, index) => (
          // The last column gets the pixels that are left over after rounding.
          <col key={key} style={index === layouts.length - 1 ? undefined : { width }} />
        ))}
      </colgroup>
      <thead>
        <tr>
          {columns.map((column, index) => {
            const { group } = column;
            if (!group) return renderHeading(column, index);
            if (group === columns[index - 1]?.group) return null;
            return (
              <th
                key={group}
                scope="colgroup"
                colSpan={columns.filter((other) => other.group === group).length}
                className={cn(
                  "sticky top-0 z-2 font-semibold text-[11.5px] text-subtle",
                  height,
                  getClasses(column, index),
                  "border-b-0 px-1! text-center!",
                )}
              >
                <span className="block truncate border-subtle border-b leading-6">{group}</span>
              </th>
            );
          })}
        </tr>
        {hasGroups && <tr>{columns.map((column, index) => column.group && renderHeading(column, index))}</tr>}
      </thead>
    </>
  );
}
