import type { OperationId, PageInput, PageOutput } from "@/contract/registry";
import { INVALID_PAYLOAD } from "@/contract/rpc";
import { ApiError } from "./ApiError";
import { refusalInWords } from "./refusalInWords";

/** The page's one road to the server. What goes wrong on it arrives as an `ApiError`. */
export async function callApi<Id extends OperationId>(
  op: Id,
  payload: PageInput<Id>,
  beside?: Parameters<typeof window.api.rpc>[3],
): Promise<PageOutput<Id>> {
  const items: unknown[] = [];
  const answer = await window.api.rpc(
    op,
    payload,
    (part) => items.push(...JSON.parse(`[${part.slice(1)}]`)),
    beside,
  );
  if (answer.ok) {
    const { data, told } = answer;
    if (items.length === 0 && !told) return data as PageOutput<Id>;
    // What the server calls a long list stands beside its items.
    return { ...(data as object), ...(items.length > 0 && { items }), told } as PageOutput<Id>;
  }
  const { code, message, fieldErrors, retryAfterSeconds } = answer.error;
  const sentence = message === INVALID_PAYLOAD && fieldErrors ? refusalInWords(fieldErrors) : message;
  throw new ApiError(code, sentence, fieldErrors, retryAfterSeconds);
}
