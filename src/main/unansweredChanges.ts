import { createHash, randomUUID } from "node:crypto";
import { isDeepStrictEqual } from "node:util";
import type { SendingForm } from "@/bridge/channels";
import { DONE_BEFORE, isRemembered, makesWhatIsTyped } from "@/contract/repeats";
import type { RpcSuccess } from "@/contract/rpc";
import { HttpClientError } from "./httpClient";

interface Sent {
  op: string;
  input: unknown;
  /** Who is signed in. What somebody else on this machine sends is his own. */
  userId?: string;
  /** Without it only the same input is a repetition. */
  form?: SendingForm;
}

interface Unanswered extends Pick<Sent, "op" | "userId"> {
  place?: string;
  digest: string;
  key: string;
  sentAt: number;
}

/** Whoever adds the same again later than this means a second one. */
const REPEATED_WITHIN_MS = 60 * 60_000;

/** Inputs are told apart by it. Kept whole, they may be large, and secret. */
const digestOf = (input: unknown): string =>
  createHash("sha256").update(JSON.stringify(input)).digest("base64");

/** Changes of which nobody knows whether they were made. They outlive the page, which people load anew just then. */
export class UnansweredChanges {
  readonly #changes = new Set<Unanswered>();
  /** Those on their way, with their answers. */
  readonly #running = new Map<Sent, Promise<RpcSuccess>>();

  /** Sends a change, unless it is on its way already: somebody may leave a form that is being saved, and press there again. */
  send(change: Sent, send: (key?: string) => Promise<RpcSuccess>): Promise<RpcSuccess> {
    const { op, input, userId, form } = change;
    if (!isRemembered(op, input)) return send();
    for (const [other, answer] of this.#running) {
      // Nobody waits for a chat message before he writes the next, and both may say "ok".
      if (form && other.op === op && other.userId === userId && isDeepStrictEqual(other.input, input))
        return answer;
    }
    const answer = this.#sendWithKey(change, send).finally(() => this.#running.delete(change));
    this.#running.set(change, answer);
    return answer;
  }

  /** Sends a change under the key of the one that it repeats, or under a new one. */
  async #sendWithKey(change: Sent, send: (key: string) => Promise<RpcSuccess>): Promise<RpcSuccess> {
    const { op, input, userId, form } = change;
    const repeated = this.#repeatedBy(change);
    // Until it is answered it is nobody else's: several may be on their way at the same time.
    if (repeated) this.#changes.delete(repeated);
    const key = repeated?.key ?? randomUUID();
    try {
      const answer = await send(key);
      // Whoever has done something else meanwhile may have seen the first, and mean a second one.
      if (repeated && answer.wasDone && !form?.isPressedAgain) {
        throw new HttpClientError({ code: "conflict", message: DONE_BEFORE, requestId: "" });
      }
      return answer;
    } catch (error) {
      const code = error instanceof HttpClientError ? error.error.code : undefined;
      const isUnclear = code === "offline" || code === "server_error";
      // Why this try was refused says nothing of the first, unless the first stands in its way.
      if (isUnclear || (repeated && code !== "conflict")) {
        this.#changes.add({
          op,
          userId,
          place: form?.place,
          digest: digestOf(input),
          key,
          sentAt: repeated?.sentAt ?? Date.now(),
        });
      }
      throw error;
    }
  }

  #repeatedBy({ op, input, userId, form }: Sent): Unanswered | undefined {
    const oldest = Date.now() - REPEATED_WITHIN_MS;
    for (const change of this.#changes) if (change.sentAt < oldest) this.#changes.delete(change);
    const alike = [...this.#changes].filter((change) => change.op === op && change.userId === userId);
    if (alike.length === 0) return undefined;
    const digest = digestOf(input);
    const same = alike.find((change) => change.digest === digest);
    if (same || !form || !makesWhatIsTyped(op)) return same;
    // Whoever corrects a word before he presses again still means the same one. Of several that can't be told.
    const here = alike.filter(({ place }) => place === form.place);
    return here.length === 1 ? here[0] : undefined;
  }
}
