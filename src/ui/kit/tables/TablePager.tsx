import { ChevronLeft, ChevronRight } from "lucide-react";
import type { ComponentProps } from "react";
import { cn } from "@/ui/kit/cn";
import { Select } from "@/ui/kit/fields/Select";
import { Icon } from "@/ui/kit/Icon";
import { formatNumber } from "@/ui/kit/numbers";
import { pageNumbers } from "./pageNumbers";

const ROWS_PER_PAGE_OPTIONS = ["10", "25", "50", "100"].map((size) => ({ value: size, label: size }));

export interface Page {
  /** Starts at 0. */
  pageIndex: number;
  pageSize: number;
}

interface TablePagerProps extends Page {
  rowCount: number;
  selectedCount: number;
  onChange: (page: Page) => void;
}

/** At the last page, "Next" is only marked as disabled. A truly disabled button would lose the keyboard focus. */
const PageButton = ({ className, disabled, onClick, ...rest }: ComponentProps<"button">) => (
  <button
    type="button"
    aria-disabled={disabled}
    tabIndex={disabled ? -1 : undefined}
    onClick={disabled ? undefined : onClick}
    className={cn(
      "grid size-7.5 place-items-center rounded-full tabular-nums aria-disabled:pointer-events-none aria-disabled:opacity-40",
      rest["aria-current"] ? "bg-brand font-semibold text-on-brand" : "text-muted hover:bg-header",
      className,
    )}
    {...rest}
  />
);

/** The footer of a table: which rows are shown, and buttons for the other pages. */
export function TablePager({ pageIndex, pageSize, rowCount, selectedCount, onChange }: TablePagerProps) {
  const pageCount = Math.ceil(rowCount / pageSize);
  const first = pageIndex * pageSize;
  const show = (index: number) => onChange({ pageIndex: index, pageSize });

  return (
    <footer className="@container flex min-h-13 shrink-0 flex-wrap items-center gap-1 pr-3 pl-4 text-small text-subtle">
      {/* Hides the number of rows while they are loading or couldn't be loaded. */}
      <span className={rowCount === 0 ? "group-has-[[data-unknown]]/table:invisible" : undefined}>
        Showing {formatNumber(rowCount && first + 1)}–{formatNumber(Math.min(rowCount, first + pageSize))} out
        of {formatNumber(rowCount)} items
      </span>
      {selectedCount > 0 && (
        <span className="font-medium text-brand">· {formatNumber(selectedCount)} selected</span>
      )}
      <span className="mr-2 ml-auto flex items-center gap-2">
        <span className="@max-[760px]:hidden">Rows per page</span>
        <span className="w-18">
          <Select
            aria-label="Rows per page"
            options={ROWS_PER_PAGE_OPTIONS}
            value={String(pageSize)}
            // Shows the page that contains the first row of the current page.
            onValueChange={(size) => onChange({ pageIndex: Math.floor(first / +size), pageSize: +size })}
          />
        </span>
      </span>
      <span className="flex items-center gap-1">
        <PageButton aria-label="Previous page" disabled={pageIndex === 0} onClick={() => show(pageIndex - 1)}>
          <Icon icon={ChevronLeft} size={15} />
        </PageButton>
        {pageNumbers(pageIndex, pageCount).map((index) => (
          <PageButton
            key={index}
            aria-current={index === pageIndex ? "page" : undefined}
            onClick={() => show(index)}
          >
            {formatNumber(index + 1)}
          </PageButton>
        ))}
        <PageButton
          aria-label="Next page"
          disabled={pageIndex >= pageCount - 1}
          onClick={() => show(pageIndex + 1)}
        >
          <Icon icon={ChevronRight} size={15} />
        </PageButton>
      </span>
    </footer>
  );
}
