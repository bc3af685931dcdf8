import { PartlyRefused } from "@server/mail/failures";
import { Refusal } from "@server/store/refusal";
import { DONE_BEFORE } from "@/contract/repeats";
import { type RpcSuccess, rpcOk } from "@/contract/rpc";
import type { Desk } from "./answers";
import type { Asker } from "./replies";

const KEPT_SECONDS = 24 * 60 * 60;

/** What goes out can't be taken back when the rest of it fails. */
const MAILS = /\.send(Email)?$/;

const INTERRUPTED =
  "The server was interrupted in the middle of this, and can't tell whether it was done. Have a look before you press again.";

/** Whose changes these are. */
export type Repeater = Pick<Asker, "id" | "firm"> & { /** Of a client. */ isContact?: true };

interface Change {
  /** The client's own name for it. */
  key: string;
  op: string;
  input: unknown;
}

/**
 * Changes that are made once, however often they are sent: clients repeat under the same key what they got no answer to.
 * A refusal isn't kept, since nothing was done, unless some have the mail.
 */
export class OnceOnly {
  readonly #running = new Map<string, Promise<unknown>>();

  constructor(private readonly desk: Desk) {}

  async answer(repeater: Repeater, { key, op, input }: Change, run: () => unknown): Promise<RpcSuccess> {
    const { store, clock, vault } = this.desk;
    const firm = repeater.firm.whole;
    const id = `${repeater.id} ${key}`;
    const digest = vault.digest(op + JSON.stringify(input));
    while (this.#running.has(id)) await this.#running.get(id);

    firm.together(() => {
      for (const old of firm.list("answeredRequests", {}, ["", clock.in(-KEPT_SECONDS)])) {
        firm.forget("answeredRequests", old.id);
      }
    });
    const known = firm.get("answeredRequests", id);
    if (known) {
      // As a conflict the client takes it for settled: whoever corrects the address sends another mail.
      if (known.refusal) throw new Refusal("conflict", known.refusal);
      if (known.answer === undefined) throw new Refusal("conflict", INTERRUPTED);
      if (known.digest !== digest) throw new Refusal("conflict", DONE_BEFORE);
      return { ...rpcOk(known.answer), wasDone: true };
    }

    const keep = (answer?: unknown, refusal?: string) =>
      firm.write("answeredRequests", { id, digest, at: clock.now(), answer, refusal });
    const answer = store.together(() => {
      const given = MAILS.test(op) ? Promise.resolve().then(run) : run();
      // What has to wait for something ends in transactions of its own. Until then it is known to have begun.
      keep(given instanceof Promise ? undefined : given);
      return given;
    });
    if (!(answer instanceof Promise)) return rpcOk(answer);

    const ending = answer
      .then(keep, (error) => {
        if (error instanceof PartlyRefused) keep(undefined, error.message);
        else if (error instanceof Refusal) firm.forget("answeredRequests", id);
      })
      // It is done all the same. Only whoever repeats it won't hear so.
      .catch((error) => console.error(error))
      .finally(() => this.#running.delete(id));
    this.#running.set(id, ending);
    await ending;
    return rpcOk(await answer);
  }
}
