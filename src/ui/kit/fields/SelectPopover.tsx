import { Popover } from "radix-ui";
import { type ComponentProps, type KeyboardEvent, type ReactNode, type UIEvent, useState } from "react";
import { cn } from "@/ui/kit/cn";
import { POPUP_PROPS } from "@/ui/kit/overlays/popupProps";
import { SelectTrigger } from "./SelectTrigger";
import { NOT_LOADED_TEXT, OPTIONS_NOT_LOADED, type SelectOption } from "./selectOptions";

interface SelectPopoverProps extends Omit<ComponentProps<typeof SelectTrigger>, "children"> {
  onClosed?: () => void;
  /** Rendered only while the popover is open, so its state is reset each time. */
  children: (close: () => void) => ReactNode;
}

/** The trigger of a select, with a popover for a list that can be searched. */
export function SelectPopover({ onClosed, children, ...trigger }: SelectPopoverProps) {
  const [open, setOpen] = useState(false);
  // Arrow keys and letters open the list, as they do for a select without a search box. Otherwise the arrow keys would
  // scroll the screen.
  function openOnKeyDown(event: KeyboardEvent) {
    const { key, ctrlKey, altKey, metaKey } = event;
    const isArrow = key === "ArrowDown" || key === "ArrowUp";
    // The letter is typed into the search box, which has the focus by then.
    const isLetter = key.length === 1 && key !== " " && !ctrlKey && !altKey && !metaKey;
    if (!isArrow && !isLetter) return;
    if (isArrow) event.preventDefault();
    setOpen(true);
  }
  return (
    // Above a dialog, only a modal popover can be scrolled. It also prevents the mouse wheel from scrolling the screen.
    <Popover.Root open={open} onOpenChange={setOpen} modal>
      <Popover.Trigger asChild>
        <SelectTrigger {...trigger} onKeyDown={openOnKeyDown} />
      </Popover.Trigger>
      <Popover.Portal>
        <Popover.Content
          aria-label={trigger["aria-label"] ?? trigger.placeholder}
          align="start"
          sideOffset={4}
          {...POPUP_PROPS}
          onCloseAutoFocus={(event) => {
            POPUP_PROPS.onCloseAutoFocus(event);
            onClosed?.();
          }}
          className="z-10 flex max-h-(--radix-popover-content-available-height) w-[max(200px,var(--radix-popover-trigger-width))] flex-col overflow-hidden rounded-card border border-popover bg-card shadow-popover outline-none"
        >
          {children(() => setOpen(false))}
        </Popover.Content>
      </Popover.Portal>
    </Popover.Root>
  );
}

export const SelectSearchInput = ({ className, ...rest }: ComponentProps<"input">) => (
  <input
    type="text"
    aria-label={rest.placeholder}
    autoComplete="off"
    spellCheck={false}
    className={cn(
      "h-9 shrink-0 border-faint border-b bg-transparent px-3.5 text-base text-primary outline-none",
      className,
    )}
    {...rest}
  />
);

interface SelectListProps<Row> extends Omit<ComponentProps<"div">, "children"> {
  rows: readonly Row[];
  /** The index of the row that the user has reached with the arrow keys. */
  highlightIndex?: number;
  /** All options. If they aren't loaded yet, the list says so, instead of "No matches". */
  options?: readonly SelectOption[];
  children: (row: Row, index: number) => ReactNode;
}

const BATCH_SIZE = 50;
/** The number of rows to render at first, and to add each time the user scrolls near the end. */
const ROWS_PER_LOAD = 100;
const LOAD_DISTANCE_PX = 600;

/**
 * The rows below the search box. There may be thousands, so more of them are rendered as the user scrolls, and the
 * browser only calculates the layout of batches near the visible area.
 */
export function SelectList<Row>({
  rows,
  highlightIndex = 0,
  options,
  children,
  ...rest
}: SelectListProps<Row>) {
  const [rowLimit, setRowLimit] = useState(ROWS_PER_LOAD);
  const drawnRows = rows.slice(0, Math.max(rowLimit, highlightIndex + BATCH_SIZE));
  function drawMore({ currentTarget: { scrollHeight, scrollTop, clientHeight } }: UIEvent) {
    const isNearEnd = scrollHeight - scrollTop - clientHeight < LOAD_DISTANCE_PX;
    if (isNearEnd && drawnRows.length < rows.length) setRowLimit(drawnRows.length + ROWS_PER_LOAD);
  }
  return (
    <>
      <div
        {...rest}
        hidden={rows.length === 0}
        className="max-h-60 min-h-0 overflow-y-auto overscroll-contain p-1.5"
        onScroll={drawMore}
      >
        {Array.from({ length: Math.ceil(drawnRows.length / BATCH_SIZE) }, (_, batch) => {
          const start = batch * BATCH_SIZE;
          const batchRows = drawnRows.slice(start, start + BATCH_SIZE);
          return (
            <div
              // biome-ignore lint/suspicious/noArrayIndexKey: a batch is identified by its position
              key={batch}
              role="presentation"
              className="[content-visibility:auto]"
              style={{ containIntrinsicHeight: `auto ${batchRows.length * 32}px` }}
            >
              {batchRows.map((row, index) => children(row, start + index))}
            </div>
          );
        })}
      </div>
      {rows.length === 0 && (
        <p role="status" className="px-3.5 py-3 text-faint">
          {options === OPTIONS_NOT_LOADED ? NOT_LOADED_TEXT : "No matches"}.
        </p>
      )}
    </>
  );
}
