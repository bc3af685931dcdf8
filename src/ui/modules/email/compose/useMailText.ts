import { useCallback, useRef, useState } from "react";
import { sanitizeEmailHtml } from "@/rules/email/sanitizeEmailHtml";

/** What is pasted or dropped was written elsewhere: its pictures could sign in at a stranger's server, its frames open there. */
function insertCleaned(event: InputEvent) {
  const html = event.dataTransfer?.getData("text/html");
  if (!html) return;
  event.preventDefault();
  document.execCommand("insertHTML", false, sanitizeEmailHtml(html));
}

/** The text of a mail, which the browser edits. It begins with what is quoted, and one may write before that at once. */
export function useMailText(first: string, takesFocus: boolean) {
  const [isBlank, setIsBlank] = useState(first === "");
  const field = useRef<HTMLDivElement>(null);
  const lastSelected = useRef<Range>(null);

  const fill = useCallback(
    (element: HTMLDivElement | null) => {
      field.current = element;
      if (!element) return;
      element.innerHTML = first;
      element.addEventListener("beforeinput", insertCleaned);
      if (!takesFocus) return;
      element.focus();
      getSelection()!.collapse(element, 0);
    },
    [first, takesFocus],
  );

  /** To where the user has written last. */
  function goOn() {
    if (document.activeElement === field.current) return;
    field.current!.focus();
    // Another field has had the caret meanwhile.
    if (lastSelected.current) {
      getSelection()!.removeAllRanges();
      getSelection()!.addRange(lastSelected.current);
    }
  }

  return {
    isBlank,
    props: {
      ref: fill,
      onInput: () =>
        setIsBlank(!field.current!.textContent && !field.current!.querySelector("img, li, table, hr")),
      onBlur: () => {
        const selection = getSelection();
        lastSelected.current = selection?.rangeCount ? selection.getRangeAt(0) : null;
      },
    },
    read: () => field.current!.innerHTML,
    goOn,
    /** Does one of the browser's editing commands there. */
    edit: (command: string, value?: string) => {
      goOn();
      document.execCommand(command, false, value);
    },
  };
}
