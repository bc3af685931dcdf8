import type { OperationId, PageInput, PageOutput } from "@/contract/registry";
import { ApiError } from "./ApiError";

/** The page's one road to the server. What goes wrong on it arrives as an `ApiError`. */
export async function callApi<Id extends OperationId>(
  op: Id,
  payload: PageInput<Id>,
): Promise<PageOutput<Id>> {
  const answer = await window.api.rpc(op, payload);
  if (answer.ok) return answer.data as PageOutput<Id>;
  const { code, message, fieldErrors, retryAfterSeconds } = answer.error;
  throw new ApiError(code, message, fieldErrors, retryAfterSeconds);
}
