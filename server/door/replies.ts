import { randomUUID } from "node:crypto";
import type { Clock } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import type { Reading } from "@server/store/reading";
import { MOST_BYTES, Recent } from "@server/store/recent";
import type { RoleGrantScope } from "@/contract/choices/roles";
import { sinceHeld } from "@/contract/heldLists";
import type { RpcSuccess } from "@/contract/rpc";
import { type Encoding, longListIn, pack, type Reply } from "./pack";

/** What keeping a reply takes beside its body. */
const OVERHEAD_BYTES = 1024;
/** What a list takes that holds the same records as others, and each of its own. */
const BYTES_PER_PLACE = 8;
const BYTES_PER_RECORD = 4096;

/** A member who asks, with the firm's records as he sees them. */
export interface Asker {
  id: string;
  firm: Firm;
  /** Whose records the asked right covers. */
  scope: RoleGrantScope;
}

/** What whoever asks holds already, by the name that it was given, and how he reads what is compressed. */
interface Asks {
  heldList: string;
  encoding: Encoding;
}

/** Long lists that were answered at one address, by the names that they were given. */
type Lists = Recent<string, object[]>;

/** An answer, ready for all who may have it. Whoever names a long list that he holds is told what has changed in it. */
class KeptAnswer {
  /** By the held list. One is still being written for the first who asked, perhaps: the others wait for it. */
  readonly #replies = new Map<object[] | undefined, Promise<Reply>>();
  readonly #list?: { name: string; items: object[]; rest: object };
  bytes = OVERHEAD_BYTES;

  constructor(
    answer: RpcSuccess,
    private readonly lists: Lists,
    private readonly encoding: Encoding,
  ) {
    const items = longListIn(answer);
    if (items?.every(Object.isFrozen)) {
      this.#list = { name: randomUUID(), items, rest: answer.data as object };
      lists.set(this.#list.name, items, items.length * BYTES_PER_PLACE);
    } else this.#keep(undefined, answer);
  }

  replyTo(heldList: string): Promise<Reply> {
    const held = this.#list && this.lists.get(heldList);
    return this.#replies.get(held) ?? this.#keep(held, this.#tell(held));
  }

  #tell(held: object[] | undefined): RpcSuccess {
    const { name, items, rest } = this.#list!;
    if (!held) return { ok: true, told: { list: name }, data: rest };
    const told = sinceHeld(held, items);
    const changed = told.filter((part) => !Array.isArray(part)).length;
    // The older list keeps in memory what these have replaced.
    this.lists.set(name, items, items.length * BYTES_PER_PLACE + changed * BYTES_PER_RECORD);
    return { ok: true, told: { list: name, isSinceHeld: true }, data: { ...rest, items: told } };
  }

  #keep(held: object[] | undefined, answer: RpcSuccess): Promise<Reply> {
    const reply = pack(answer, this.encoding);
    this.#replies.set(held, reply);
    reply.then(
      ({ body }) => {
        this.bytes += body.length;
      },
      // Whoever asks next tries again.
      () => this.#replies.delete(held),
    );
    return reply;
  }
}

interface KeptReply {
  answer: KeptAnswer;
  /** The firm's, and that of its attendance. */
  day: string;
  /** With what was read of it. */
  firm: Firm;
}

/** What was asked for at one address of a firm. */
interface Asked {
  /** All that answers here have ever depended on of whoever asked. */
  facets: Reading["facets"];
  /** By what these facets are for who asked. */
  replies: Map<string, KeptReply>;
  lists: Lists;
  /** An answer that is being made takes turns with others: it may do for whoever asks meanwhile. */
  making?: Promise<unknown>;
}

const newlyAsked = (): Asked => ({
  facets: new Set(),
  replies: new Map(),
  lists: new Recent(MOST_BYTES / 40),
});

/**
 * Replies to what is asked for again and again: when something changes, every open window loads the same lists anew.
 *
 * An answer follows from its address, the firm's day, the tables it was read from and the facets of whoever asked. So a
 * kept one is right for everybody who is alike in these facets, until one of the tables changes or the day ends. That
 * holds for facets that came up with somebody else too: being alike in more than it takes does no harm.
 */
export class KeptReplies {
  readonly #asked = new Recent<string, Asked>(MOST_BYTES / 10);

  constructor(private readonly clock: Clock) {}

  /** The reply to a member: a kept one, or one that is made now. */
  async replyTo(asker: Asker, url: string, asks: Asks, answer: () => Promise<RpcSuccess>): Promise<Reply> {
    const day = `${this.clock.today()} ${this.clock.attendanceDay()}`;
    const { firm } = asker;
    const { heldList, encoding } = asks;
    const address = `${firm.id} ${encoding} ${url}`;
    const asked = this.#asked.get(address) ?? newlyAsked();
    while (asked.making) await asked.making;
    const isCurrent = (reply: KeptReply) => reply.day === day && reply.firm.isUnchanged;
    let kept = asked.replies.get(likeness(asker, asked.facets));
    if (!kept || !isCurrent(kept)) {
      const making = answer();
      // What waits for something outside lets nobody else wait.
      if (!firm.reading.isPassing) {
        asked.making = making.catch(() => {}).finally(() => delete asked.making);
        this.#keep(address, asked);
      }
      const given = await making;
      if (firm.reading.isPassing) return this.#sinceHeld(address, asks, given);
      for (const facet of firm.reading.facets) asked.facets.add(facet);
      for (const [alike, reply] of asked.replies) if (!isCurrent(reply)) asked.replies.delete(alike);
      kept = { answer: new KeptAnswer(given, asked.lists, encoding), day, firm };
      asked.replies.set(likeness(asker, asked.facets), kept);
      this.#keep(address, asked);
    }
    const reply = await kept.answer.replyTo(heldList);
    this.#keep(address, asked);
    return reply;
  }

  /** The reply isn't kept, but whoever holds a long list still is told only what has changed in it. */
  #sinceHeld(address: string, { heldList, encoding }: Asks, given: RpcSuccess): Promise<Reply> {
    if (!longListIn(given)) return pack(given, encoding);
    const asked = this.#asked.get(address) ?? newlyAsked();
    const reply = new KeptAnswer(given, asked.lists, encoding).replyTo(heldList);
    this.#keep(address, asked);
    return reply;
  }

  #keep(address: string, asked: Asked): void {
    let bytes = address.length + asked.lists.size;
    for (const { answer } of asked.replies.values()) bytes += answer.bytes;
    this.#asked.set(address, asked, bytes);
  }
}

/** What these facets are for a member. Two who are alike in them get the same answer. */
function likeness({ id, firm, scope }: Asker, facets: Reading["facets"]): string {
  const alike = [...facets].map((facet) => {
    if (facet === "caller") return id;
    if (facet === "scope") return scope === "all" ? scope : `${scope} ${id}`;
    return firm.sightOf(facet);
  });
  return alike.join("\n");
}
