import type { OperationId, PageInput, PageOutput } from "@/contract/registry";
import { INVALID_PAYLOAD } from "@/contract/rpc";
import { useShellStore } from "@/ui/navigation/shellStore";
import { ApiError } from "./ApiError";
import { refusalInWords } from "./refusalInWords";

/** The page's one road to the server. What goes wrong on it arrives as an `ApiError`. */
export async function callApi<Id extends OperationId>(
  op: Id,
  payload: PageInput<Id>,
  form?: string,
): Promise<PageOutput<Id>> {
  const items: unknown[] = [];
  const answer = await window.api.rpc(op, payload, (part) => items.push(...part), form);
  if (answer.ok) {
    return (items.length > 0 ? { ...(answer.data as object), items } : answer.data) as PageOutput<Id>;
  }
  const { code, message, fieldErrors, retryAfterSeconds } = answer.error;
  const sentence = message === INVALID_PAYLOAD && fieldErrors ? refusalInWords(fieldErrors) : message;
  throw new ApiError(code, sentence, fieldErrors, retryAfterSeconds);
}

/**
 * The same for what a form sends. When no answer came and the user presses again, on this screen or back on it later, he
 * means the same one, also if he has corrected a word: it is made once.
 */
export const sendForm = <Id extends OperationId>(op: Id, payload: PageInput<Id>): Promise<PageOutput<Id>> =>
  callApi(op, payload, useShellStore.getState().activeTabId);
