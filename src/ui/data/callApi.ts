import type { OperationId, PageInput, PageOutput } from "@/contract/registry";
import { INVALID_PAYLOAD } from "@/contract/rpc";
import { capitalized } from "@/ui/kit/words";
import { ApiError } from "./ApiError";

/** Names the first field that is refused: "Firm name: Use at most 200 characters." */
function refusalOf(fieldErrors: Record<string, string[]>): string {
  const [path, [message]] = Object.entries(fieldErrors)[0];
  const field = path
    .split(".")
    .at(-1)!
    .replace(/[A-Z]/g, (capital) => ` ${capital.toLowerCase()}`);
  return `${capitalized(field)}: ${message}`;
}

/** The page's one road to the server. What goes wrong on it arrives as an `ApiError`. */
export async function callApi<Id extends OperationId>(
  op: Id,
  payload: PageInput<Id>,
): Promise<PageOutput<Id>> {
  const items: unknown[] = [];
  const answer = await window.api.rpc(op, payload, (part) => items.push(...part));
  if (answer.ok) {
    return (items.length > 0 ? { ...(answer.data as object), items } : answer.data) as PageOutput<Id>;
  }
  const { code, message, fieldErrors, retryAfterSeconds } = answer.error;
  const sentence = message === INVALID_PAYLOAD && fieldErrors ? refusalOf(fieldErrors) : message;
  throw new ApiError(code, sentence, fieldErrors, retryAfterSeconds);
}
