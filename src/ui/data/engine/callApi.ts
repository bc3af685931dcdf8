import type { longLists } from "@/contract/heldLists";
import type { OperationId, PageInput, PageOutput } from "@/contract/registry";
import { INVALID_PAYLOAD } from "@/contract/rpc";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { ApiError } from "./ApiError";
import { refusalInWords } from "./refusalInWords";

const SLOW_MS = 1000;

/** On a bad line a file is on its way for half a minute: its name stands there for as long. */
async function tellSending<T>(payload: unknown, sending: Promise<T>): Promise<T> {
  const { fileName, base64Data } = payload as { fileName?: string; base64Data?: string };
  if (!fileName || !base64Data) return sending;
  const { push, dismiss } = useToastStore.getState();
  let told = "";
  const telling = setTimeout(() => {
    told = push({ title: "Sending…", body: fileName, tone: "info", isLasting: true });
  }, SLOW_MS);
  return sending.finally(() => {
    clearTimeout(telling);
    dismiss(told);
  });
}

type Beside = NonNullable<Parameters<typeof window.api.rpc>[3]>;

/** The page's one road to the server. What goes wrong on it arrives as an `ApiError`. */
export async function callApi<Id extends OperationId>(
  op: Id,
  payload: PageInput<Id>,
  beside?: Id extends (typeof longLists)[number] ? Beside : Pick<Beside, "form">,
): Promise<PageOutput<Id>> {
  const items: unknown[] = [];
  const take = (part: string) => items.push(...JSON.parse(`[${part.slice(1)}]`));
  const answer = await tellSending(payload, window.api.rpc(op, payload, take, beside));
  if (answer.ok) {
    const { data, told } = answer;
    if (items.length === 0 && !told) return data as PageOutput<Id>;
    // What the server calls a long list stands beside its items.
    return { ...(data as object), ...(items.length > 0 && { items }), told } as PageOutput<Id>;
  }
  const { code, message, fieldErrors, retryAfterSeconds, stored } = answer.error;
  const sentence = message === INVALID_PAYLOAD && fieldErrors ? refusalInWords(fieldErrors) : message;
  throw new ApiError(code, sentence, fieldErrors, retryAfterSeconds, stored);
}
