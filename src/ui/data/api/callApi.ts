import type { longLists } from "@/contract/listChanges";
import type { OperationId, RendererInput, RendererOutput } from "@/contract/registry";
import { INVALID_PAYLOAD } from "@/contract/rpc";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { ApiError } from "./ApiError";
import { fieldErrorMessage } from "./fieldErrorMessage";

const TOAST_DELAY_MS = 1000;

/** On a slow connection, sending a file takes up to half a minute. Meanwhile a toast shows the file's name. */
async function showSendingToast<T>(payload: unknown, request: Promise<T>): Promise<T> {
  const { fileName, base64Data } = payload as { fileName?: string; base64Data?: string };
  if (!fileName || !base64Data) return request;
  const { push, dismiss } = useToastStore.getState();
  let toastId = "";
  const timer = setTimeout(() => {
    toastId = push({ title: "Sending…", body: fileName, tone: "info", isPersistent: true });
  }, TOAST_DELAY_MS);
  return request.finally(() => {
    clearTimeout(timer);
    dismiss(toastId);
  });
}

type RpcOptions = NonNullable<Parameters<typeof window.api.rpc>[3]>;

/** Calls an operation of the API server. All failures are thrown as `ApiError`. */
export async function callApi<Id extends OperationId>(
  op: Id,
  payload: RendererInput<Id>,
  options?: Id extends (typeof longLists)[number] ? RpcOptions : Pick<RpcOptions, "form">,
): Promise<RendererOutput<Id>> {
  const items: unknown[] = [];
  const addItems = (part: string) => items.push(...JSON.parse(`[${part.slice(1)}]`));
  const answer = await showSendingToast(payload, window.api.rpc(op, payload, addItems, options));
  if (answer.ok) {
    const { data, told } = answer;
    if (items.length === 0 && !told) return data as RendererOutput<Id>;
    // The items of a long list arrive separately. `told` identifies the list's version.
    return { ...(data as object), ...(items.length > 0 && { items }), told } as RendererOutput<Id>;
  }
  const { code, message, fieldErrors, retryAfterSeconds, stored } = answer.error;
  const userMessage = message === INVALID_PAYLOAD && fieldErrors ? fieldErrorMessage(fieldErrors) : message;
  throw new ApiError(code, userMessage, fieldErrors, retryAfterSeconds, stored);
}
