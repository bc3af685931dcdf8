import { Dialog } from "radix-ui";
import { type ComponentProps, type SyntheticEvent, useEffect, useState } from "react";
import { cn } from "@/ui/kit/cn";
import { countOpenedModal } from "./openedModalCount";
import { createFocusRestorer, focusRestorers, getFocusedElement } from "./restoreFocus";

/**
 * React passes a modal's events on to the components that contain it, so a form would submit or a table row would open.
 * This stops them for React only: popovers need the DOM events to know when to close.
 */
const stopReactPropagation = (event: SyntheticEvent) => {
  event.isPropagationStopped = () => true;
};

/**
 * Focuses the first field, or the first button of an alert (Cancel), or a document that can be scrolled. If there is
 * none, it focuses the panel, so that screen readers read its title.
 */
function focusInitialElement(panel: HTMLElement) {
  const fields = panel.querySelectorAll<HTMLElement>(
    "input:enabled:not([readonly]), textarea:enabled:not([readonly]), [role=combobox]:enabled",
  );
  const first =
    [...fields].find((field) => field.checkVisibility()) ??
    panel.querySelector<HTMLElement>("[role=alertdialog] button, [role=document]");
  (first ?? panel).focus({ preventScroll: true });
}

const POSITIONS = {
  middle: {
    // In a low window, the panel doesn't cover the buttons of the title bar.
    overlay: "place-items-center short:pt-9.5",
    panel: "max-h-[86vh] max-w-[calc(100vw-64px)] rounded-dialog short:max-h-[calc(100vh-54px)]",
  },
  /** A panel at the left edge of the window, as high as the window. */
  left: { overlay: "justify-items-start pt-9.5", panel: "" },
};

interface ModalProps extends ComponentProps<typeof Dialog.Content> {
  /** Called when the user wants to close the modal. It stays open until the owner stops rendering it. */
  onClose: () => void;
  position?: keyof typeof POSITIONS;
}

/**
 * A panel above the dimmed window, for dialogs with their own layout. It must contain a `Dialog.Title`, and is open
 * while it's rendered.
 */
export function Modal({ onClose, position = "middle", className, ...rest }: ModalProps) {
  // The button that opened the modal may be removed before it closes, for example with a deleted table row.
  const [restoreFocus] = useState(() => createFocusRestorer(getFocusedElement()));
  useEffect(countOpenedModal, []);
  return (
    <Dialog.Root open onOpenChange={onClose}>
      <Dialog.Portal>
        <Dialog.Overlay
          data-blurs-page
          className={cn(
            "fixed inset-0 z-10 grid bg-overlay motion-safe:animate-fade",
            POSITIONS[position].overlay,
          )}
          // If a click outside doesn't close the modal, the focus stays in the current field.
          onMouseDown={(event) => event.target === event.currentTarget && event.preventDefault()}
          onClick={stopReactPropagation}
          onKeyDown={stopReactPropagation}
          onSubmit={stopReactPropagation}
        >
          <Dialog.Content
            className={cn(
              "flex flex-col overflow-hidden bg-card shadow-dialog outline-none motion-safe:animate-appear",
              POSITIONS[position].panel,
              className,
            )}
            onOpenAutoFocus={(event) => {
              event.preventDefault();
              const panel = event.currentTarget as HTMLElement;
              focusRestorers.set(panel, restoreFocus);
              focusInitialElement(panel);
            }}
            onCloseAutoFocus={(event) => {
              event.preventDefault();
              // An action in the modal may have moved the focus elsewhere.
              if (document.activeElement === document.body) restoreFocus();
            }}
            {...rest}
          />
        </Dialog.Overlay>
      </Dialog.Portal>
    </Dialog.Root>
  );
}
