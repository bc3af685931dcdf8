import { createHash, randomUUID } from "node:crypto";
import { isDeepStrictEqual } from "node:util";
import type { SendingForm } from "@/bridge/channels";
import { ALREADY_DONE_MESSAGE, createsFromTypedText, isUnsafeToRepeat } from "@/contract/idempotency";
import type { RpcSuccess } from "@/contract/rpc";
import { HttpClientError } from "./httpClient";

interface ChangeRequest {
  op: string;
  input: unknown;
  /** The signed-in user. Equal changes of different users aren't repetitions. */
  userId?: string;
  /** Without a form, only the same input counts as a repetition. */
  form?: SendingForm;
}

interface UnansweredChange extends Pick<ChangeRequest, "op" | "userId"> {
  place?: string;
  inputHash: string;
  idempotencyKey: string;
  sentAt: number;
}

/** After this time, the same change counts as a second one. */
const REPETITION_WINDOW_MS = 60 * 60_000;

/** Inputs are compared by their hash, because they may be large or secret. */
const hashInput = (input: unknown): string =>
  createHash("sha256").update(JSON.stringify(input)).digest("base64");

/**
 * Remembers changes whose answer was lost, so that a repetition gets the same idempotency key and isn't made
 * twice. Users often reload the page after a failure, so this is done in the main process.
 */
export class UnansweredChanges {
  readonly #changes = new Set<UnansweredChange>();
  readonly #sending = new Map<ChangeRequest, Promise<RpcSuccess>>();

  /**
   * Doesn't send a change twice at the same time: a user can reopen a form that is still being saved, and save
   * again.
   */
  sendChange(
    change: ChangeRequest,
    sendRequest: (idempotencyKey?: string) => Promise<RpcSuccess>,
  ): Promise<RpcSuccess> {
    const { op, input, userId, form } = change;
    if (!isUnsafeToRepeat(op, input)) return sendRequest();
    for (const [other, answer] of this.#sending) {
      // Changes without a form are always sent: two chat messages in a row may have the same text.
      if (form && other.op === op && other.userId === userId && isDeepStrictEqual(other.input, input))
        return answer;
    }
    const answer = this.#sendWithKey(change, sendRequest).finally(() => this.#sending.delete(change));
    this.#sending.set(change, answer);
    return answer;
  }

  /** Uses the key of the earlier change that this one repeats, or a new key. */
  async #sendWithKey(
    change: ChangeRequest,
    sendRequest: (idempotencyKey: string) => Promise<RpcSuccess>,
  ): Promise<RpcSuccess> {
    const { op, input, userId, form } = change;
    const repeated = this.#findRepeatedChange(change);
    // No other change may use the same key while this one is being sent.
    if (repeated) this.#changes.delete(repeated);
    const idempotencyKey = repeated?.idempotencyKey ?? randomUUID();
    try {
      const answer = await sendRequest(idempotencyKey);
      // The earlier attempt had succeeded. If the user has sent another form since, this may be meant as a second
      // record, so the user must confirm it.
      if (repeated && answer.wasDone && !form?.isRetry) {
        throw new HttpClientError({ code: "conflict", message: ALREADY_DONE_MESSAGE, requestId: "" });
      }
      return answer;
    } catch (error) {
      const code = error instanceof HttpClientError ? error.error.code : undefined;
      const isResultUnknown = code === "offline" || code === "server_error";
      // A refusal doesn't tell whether the earlier attempt succeeded, except for a conflict, which that attempt
      // may have caused.
      if (isResultUnknown || (repeated && code !== "conflict")) {
        this.#changes.add({
          op,
          userId,
          place: form?.place,
          inputHash: hashInput(input),
          idempotencyKey,
          sentAt: repeated?.sentAt ?? Date.now(),
        });
      }
      throw error;
    }
  }

  #findRepeatedChange({ op, input, userId, form }: ChangeRequest): UnansweredChange | undefined {
    const oldest = Date.now() - REPETITION_WINDOW_MS;
    for (const change of this.#changes) if (change.sentAt < oldest) this.#changes.delete(change);
    const candidates = [...this.#changes].filter((change) => change.op === op && change.userId === userId);
    if (candidates.length === 0) return undefined;
    const inputHash = hashInput(input);
    const same = candidates.find((change) => change.inputHash === inputHash);
    if (same || !form || !createsFromTypedText(op)) return same;
    // The user may have corrected the input. With several changes from the same place, it is unknown which one is
    // repeated.
    const fromSamePlace = candidates.filter(({ place }) => place === form.place);
    return fromSamePlace.length === 1 ? fromSamePlace[0] : undefined;
  }
}
