import { getDraft, useDraft } from "@/ui/navigation/useDraft";
import { useKeepRecordOpen } from "./OpenRecord";
import { removeSentText } from "./removeSentText";

/**
 * A text that the user writes and sends on a record's page. What they type while it is being sent is kept, even if
 * they leave the page in between.
 */
export function useComposer(draftKey: string) {
  const [text = "", setText] = useDraft<string>(draftKey);
  const body = text.trim();
  return {
    text,
    setText,
    body,
    /** Why the text can't be sent any more. Undefined while it can be sent. */
    unavailableReason: useKeepRecordOpen(body !== ""),
    removeSent: () => setText(removeSentText(text, getDraft(draftKey))),
  };
}
