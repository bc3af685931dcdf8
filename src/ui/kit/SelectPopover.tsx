import { Popover } from "radix-ui";
import { type ComponentProps, type ReactNode, useState } from "react";
import { cn } from "./cn";
import { SelectTrigger } from "./SelectTrigger";

interface SelectPopoverProps extends Omit<ComponentProps<typeof SelectTrigger>, "children"> {
  onCloseAutoFocus?: (event: Event) => void;
  /** Drawn while the popover is open, anew each time: what it remembers ends with it. */
  children: (close: () => void) => ReactNode;
}

/** A select's trigger with a popover of its width, for lists that can be searched. */
export function SelectPopover({ onCloseAutoFocus, children, ...trigger }: SelectPopoverProps) {
  const [open, setOpen] = useState(false);
  return (
    // Only a modal popover can be scrolled above a dialog, and keeps the wheel from what lies beneath.
    <Popover.Root open={open} onOpenChange={setOpen} modal>
      <Popover.Trigger asChild>
        <SelectTrigger {...trigger} />
      </Popover.Trigger>
      <Popover.Portal>
        <Popover.Content
          aria-label={trigger["aria-label"] ?? trigger.placeholder}
          align="start"
          sideOffset={4}
          collisionPadding={8}
          onCloseAutoFocus={onCloseAutoFocus}
          className="z-30 flex w-[max(200px,var(--radix-popover-trigger-width))] flex-col overflow-hidden rounded-card border border-popover bg-card shadow-popover outline-none"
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
      "h-9 shrink-0 border-faint border-b bg-transparent px-3.5 text-base text-primary focus-visible:shadow-none",
      className,
    )}
    {...rest}
  />
);

/** The rows below the search box, with the words for none. */
export const SelectList = ({ isEmpty, ...rest }: ComponentProps<"div"> & { isEmpty: boolean }) => (
  <>
    <div {...rest} hidden={isEmpty} className="max-h-60 overflow-y-auto overscroll-contain p-1.5" />
    {isEmpty && (
      <p role="status" className="px-3.5 py-3 text-faint">
        No matches.
      </p>
    )}
  </>
);
