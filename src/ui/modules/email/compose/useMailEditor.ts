import { useCallback, useRef, useState } from "react";
import { sanitizeEmailHtml } from "@/rules/email/sanitizeEmailHtml";

/** Pasted and dropped HTML may contain images and frames that contact other servers. */
function insertSanitizedHtml(event: InputEvent) {
  const html = event.dataTransfer?.getData("text/html");
  if (!html) return;
  event.preventDefault();
  document.execCommand("insertHTML", false, sanitizeEmailHtml(html));
}

/**
 * The formatted text of a message. With `takesFocus`, the user can immediately type at its start, before the quoted
 * text.
 */
export function useMailEditor(initialHtml: string, takesFocus: boolean) {
  const [isBlank, setIsBlank] = useState(initialHtml === "");
  const field = useRef<HTMLDivElement>(null);
  const lastSelection = useRef<Range>(null);

  const initializeField = useCallback(
    (element: HTMLDivElement | null) => {
      field.current = element;
      if (!element) return;
      element.innerHTML = initialHtml;
      element.addEventListener("beforeinput", insertSanitizedHtml);
      if (!takesFocus) return;
      element.focus();
      getSelection()!.collapse(element, 0);
    },
    [initialHtml, takesFocus],
  );

  /** Moves the focus back to the text, and restores its last selection. */
  function restoreFocus() {
    if (document.activeElement === field.current) return;
    field.current!.focus();
    // The selection is lost when another field gets the focus.
    if (lastSelection.current) {
      getSelection()!.removeAllRanges();
      getSelection()!.addRange(lastSelection.current);
    }
  }

  return {
    isBlank,
    props: {
      ref: initializeField,
      onInput: () =>
        setIsBlank(!field.current!.textContent && !field.current!.querySelector("img, li, table, hr")),
      onBlur: () => {
        const selection = getSelection();
        lastSelection.current = selection?.rangeCount ? selection.getRangeAt(0) : null;
      },
    },
    getHtml: () => field.current!.innerHTML,
    restoreFocus,
    /** Runs one of the browser's editing commands, such as "bold", on the selected text. */
    runCommand: (command: string, value?: string) => {
      restoreFocus();
      document.execCommand(command, false, value);
    },
  };
}
