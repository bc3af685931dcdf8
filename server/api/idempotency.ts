import { PartialDeliveryError } from "@server/mail/mailErrors";
import { Refusal } from "@server/store/refusal";
import { ALREADY_DONE_MESSAGE } from "@/contract/idempotency";
import { type RpcSuccess, rpcOk } from "@/contract/rpc";
import type { ServerContext } from "./defineHandlers";
import type { StaffAccess } from "./replyCache";

const STORED_SECONDS = 24 * 60 * 60;

/** Operations that send mails. They run outside the transaction, because a mail can't be rolled back. */
const SENDS_MAIL = /\.send(Email)?$/;

const INTERRUPTED_MESSAGE =
  "The server was interrupted, so this may or may not have been done. Check the result before you try again.";

/** The staff member or client's contact who sends a request. */
export type RequestSender = Pick<StaffAccess, "id" | "firm"> & {
  /** Set for a client's contact. */
  isContact?: true;
};

interface IdempotentRequest {
  /** The idempotency key, which the app generates. */
  key: string;
  op: string;
  input: unknown;
}

/**
 * Runs each change only once, even if the app sends it again with the same key because it got no answer. A refused
 * change can be repeated, because nothing was done, unless some recipients already have the mail.
 */
export class IdempotentRequests {
  readonly #runningRequests = new Map<string, Promise<unknown>>();

  constructor(private readonly context: ServerContext) {}

  async runOnce(
    sender: RequestSender,
    { key, op, input }: IdempotentRequest,
    run: () => unknown,
  ): Promise<RpcSuccess> {
    const { store, clock, vault } = this.context;
    const firm = sender.firm.unrestricted;
    const id = `${sender.id} ${key}`;
    const digest = vault.digest(op + JSON.stringify(input));
    while (this.#runningRequests.has(id)) await this.#runningRequests.get(id);

    firm.runInTransaction(() => {
      for (const expiredRequest of firm.list("answeredRequests", {}, [
        "",
        clock.secondsFromNow(-STORED_SECONDS),
      ])) {
        firm.deletePermanently("answeredRequests", expiredRequest.id);
      }
    });
    const storedRequest = firm.get("answeredRequests", id);
    if (storedRequest) {
      // After a conflict the app uses a new key, so the user can correct the addresses and send the mail again.
      if (storedRequest.refusal) throw new Refusal("conflict", storedRequest.refusal);
      if (storedRequest.answer === undefined) throw new Refusal("conflict", INTERRUPTED_MESSAGE);
      if (storedRequest.digest !== digest) throw new Refusal("conflict", ALREADY_DONE_MESSAGE);
      return { ...rpcOk(storedRequest.answer), wasDone: true };
    }

    const storeRequest = (answer?: unknown, refusal?: string) =>
      firm.write("answeredRequests", { id, digest, at: clock.now(), answer, refusal });
    const answer = store.runInTransaction(() => {
      const result = SENDS_MAIL.test(op) ? Promise.resolve().then(run) : run();
      // An asynchronous change stores its answer later. Until then, the stored request has no answer, which shows that
      // the change was started.
      storeRequest(result instanceof Promise ? undefined : result);
      return result;
    });
    if (!(answer instanceof Promise)) return rpcOk(answer);

    const completion = answer
      .then(storeRequest, (error) => {
        if (error instanceof PartialDeliveryError) storeRequest(undefined, error.message);
        else if (error instanceof Refusal) firm.deletePermanently("answeredRequests", id);
      })
      // The change itself is done. Only storing its answer, for repeated requests, has failed.
      .catch((error) => console.error(error))
      .finally(() => this.#runningRequests.delete(id));
    this.#runningRequests.set(id, completion);
    await completion;
    return rpcOk(await answer);
  }
}
