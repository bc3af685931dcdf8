import type { SendingForm } from "@/bridge/channels";
import type { OperationId, PageInput, PageOutput } from "@/contract/registry";
import { INVALID_PAYLOAD } from "@/contract/rpc";
import { ApiError } from "./ApiError";
import { refusalInWords } from "./refusalInWords";

/** The page's one road to the server. What goes wrong on it arrives as an `ApiError`. */
export async function callApi<Id extends OperationId>(
  op: Id,
  payload: PageInput<Id>,
  form?: SendingForm,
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
