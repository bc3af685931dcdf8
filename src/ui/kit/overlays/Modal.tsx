import { Dialog } from "radix-ui";
import { type ComponentProps, type SyntheticEvent, useEffect, useState } from "react";
import { cn } from "@/ui/kit/cn";
import { cameFrom, focusHolder, rememberPlace } from "./focusPlace";
import { countModal } from "./modalsOpened";

/**
 * React hands a modal's events on to whatever it is written in: a form would take its submit, a table row its
 * click. They end here, but only for React: popovers listen to the page itself to know when to close.
 */
const keepInside = (event: SyntheticEvent) => {
  event.isPropagationStopped = () => true;
};

/** One can type or scroll at once, and a question offers its harmless answer. Otherwise the panel itself: its title is read out. */
function focusFirst(panel: HTMLElement) {
  const fields = panel.querySelectorAll<HTMLElement>(
    "input:enabled:not([readonly]), textarea:enabled:not([readonly]), [role=combobox]:enabled",
  );
  const first =
    [...fields].find((field) => field.checkVisibility()) ??
    panel.querySelector<HTMLElement>("[role=alertdialog] button, [role=document]");
  (first ?? panel).focus({ preventScroll: true });
}

const PLACES = {
  middle: {
    // The title bar's buttons stay free, also in a short window.
    around: "place-items-center short:pt-9.5",
    panel: "max-h-[86vh] max-w-[calc(100vw-64px)] rounded-dialog short:max-h-[calc(100vh-54px)]",
  },
  /** From top to bottom at the window's side. */
  left: { around: "justify-items-start pt-9.5", panel: "" },
};

interface ModalProps extends ComponentProps<typeof Dialog.Content> {
  /** Called when the user wants to close it: it stays as long as its owner draws it. */
  onClose: () => void;
  place?: keyof typeof PLACES;
}

/**
 * A panel above the dimmed window, for dialogs that lay out their own content. It needs a `Dialog.Title`, and is open
 * while it exists.
 */
export function Modal({ onClose, place = "middle", className, ...rest }: ModalProps) {
  // The opener may be gone by the end: a deleted row takes its buttons along.
  const [returnFocus] = useState(() => rememberPlace(focusHolder()));
  useEffect(countModal, []);
  return (
    <Dialog.Root open onOpenChange={onClose}>
      <Dialog.Portal>
        <Dialog.Overlay
          data-blurs-page
          className={cn("fixed inset-0 z-10 grid bg-overlay motion-safe:animate-fade", PLACES[place].around)}
          // A press beside it that doesn't close it leaves the focus in the field.
          onMouseDown={(event) => event.target === event.currentTarget && event.preventDefault()}
          onClick={keepInside}
          onKeyDown={keepInside}
          onSubmit={keepInside}
        >
          <Dialog.Content
            className={cn(
              "flex flex-col overflow-hidden bg-card shadow-dialog outline-none motion-safe:animate-appear",
              PLACES[place].panel,
              className,
            )}
            onOpenAutoFocus={(event) => {
              event.preventDefault();
              const panel = event.currentTarget as HTMLElement;
              cameFrom.set(panel, returnFocus);
              focusFirst(panel);
            }}
            onCloseAutoFocus={(event) => {
              event.preventDefault();
              // What was done in the modal may have led elsewhere.
              if (document.activeElement === document.body) returnFocus();
            }}
            {...rest}
          />
        </Dialog.Overlay>
      </Dialog.Portal>
    </Dialog.Root>
  );
}
