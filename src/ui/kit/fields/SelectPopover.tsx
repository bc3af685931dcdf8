import { Popover } from "radix-ui";
import { type ComponentProps, type KeyboardEvent, type ReactNode, type UIEvent, useState } from "react";
import { cn } from "@/ui/kit/cn";
import { POPUP } from "@/ui/kit/overlays/popup";
import { SelectTrigger } from "./SelectTrigger";
import { NO_OPTIONS, NOT_LOADED, type SelectOption } from "./selectOptions";

interface SelectPopoverProps extends Omit<ComponentProps<typeof SelectTrigger>, "children"> {
  onClosed?: () => void;
  /** Drawn while the popover is open, anew each time: what it remembers ends with it. */
  children: (close: () => void) => ReactNode;
}

/** A select's trigger with a popover of its width, for lists that can be searched. */
export function SelectPopover({ onClosed, children, ...trigger }: SelectPopoverProps) {
  const [open, setOpen] = useState(false);
  // A short list takes arrows and letters while it is closed. By itself a button leaves the arrows to the page, which scrolls.
  function openByKeys(event: KeyboardEvent) {
    const { key, ctrlKey, altKey, metaKey } = event;
    const isArrow = key === "ArrowDown" || key === "ArrowUp";
    // The search box has the focus by the time the letter is written.
    const isLetter = key.length === 1 && key !== " " && !ctrlKey && !altKey && !metaKey;
    if (!isArrow && !isLetter) return;
    if (isArrow) event.preventDefault();
    setOpen(true);
  }
  return (
    // Only a modal popover can be scrolled above a dialog, and keeps the wheel from what lies beneath.
    <Popover.Root open={open} onOpenChange={setOpen} modal>
      <Popover.Trigger asChild>
        <SelectTrigger {...trigger} onKeyDown={openByKeys} />
      </Popover.Trigger>
      <Popover.Portal>
        <Popover.Content
          aria-label={trigger["aria-label"] ?? trigger.placeholder}
          align="start"
          sideOffset={4}
          {...POPUP}
          onCloseAutoFocus={(event) => {
            POPUP.onCloseAutoFocus(event);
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

export const SelectSearch = ({ className, ...rest }: ComponentProps<"input">) => (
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
  /** The place of the row that the keys have come to. */
  highlight?: number;
  /** What there is to choose from: it may not be loaded. */
  options?: readonly SelectOption[];
  children: (row: Row, index: number) => ReactNode;
}

const BATCH = 50;
/** So many are drawn at first, and again each time when one comes near their end. */
const MORE = 100;
const NEAR_PIXELS = 600;

/**
 * The rows below the search box: thousands open at once, since there are only as many as one has come to. Of these the
 * browser lays out the batches near those in sight.
 */
export function SelectList<Row>({ rows, highlight = 0, options, children, ...rest }: SelectListProps<Row>) {
  const [reached, setReached] = useState(MORE);
  const shown = rows.slice(0, Math.max(reached, highlight + BATCH));
  function drawMore({ currentTarget: { scrollHeight, scrollTop, clientHeight } }: UIEvent) {
    const isNearEnd = scrollHeight - scrollTop - clientHeight < NEAR_PIXELS;
    if (isNearEnd && shown.length < rows.length) setReached(shown.length + MORE);
  }
  return (
    <>
      <div
        {...rest}
        hidden={rows.length === 0}
        className="max-h-60 min-h-0 overflow-y-auto overscroll-contain p-1.5"
        onScroll={drawMore}
      >
        {Array.from({ length: Math.ceil(shown.length / BATCH) }, (_, batch) => {
          const start = batch * BATCH;
          const held = shown.slice(start, start + BATCH);
          return (
            <div
              // biome-ignore lint/suspicious/noArrayIndexKey: a batch is its place in the list
              key={batch}
              role="presentation"
              className="[content-visibility:auto]"
              style={{ containIntrinsicHeight: `auto ${held.length * 32}px` }}
            >
              {held.map((row, index) => children(row, start + index))}
            </div>
          );
        })}
      </div>
      {rows.length === 0 && (
        <p role="status" className="px-3.5 py-3 text-faint">
          {options === NO_OPTIONS ? NOT_LOADED : "No matches"}.
        </p>
      )}
    </>
  );
}
