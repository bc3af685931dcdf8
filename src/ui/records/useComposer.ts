import { currentDraft, useDraft } from "@/ui/navigation/useDraft";
import { useHold } from "./OpenRecord";
import { typedSince } from "./typedSince";

/**
 * A text that somebody writes on a record's page and sends from there. What he types while it is on its way stays, also if
 * he has been elsewhere meanwhile.
 */
export function useComposer(place: string) {
  const [text = "", setText] = useDraft<string>(place);
  const body = text.trim();
  return {
    text,
    setText,
    body,
    /** Why nobody can send it any more. */
    gone: useHold(body !== ""),
    wasSent: () => setText(typedSince(text, currentDraft(place))),
  };
}
