import { randomUUID } from "node:crypto";
import { once } from "node:events";
import { finished } from "node:stream/promises";
import { promisify } from "node:util";
import { gzip as compress, createGzip } from "node:zlib";
import type { Clock } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import type { Reading } from "@server/store/reading";
import { MOST_BYTES, Recent } from "@server/store/recent";
import type { RoleGrantScope } from "@/contract/choices/roles";
import { sinceHeld } from "@/contract/heldLists";
import type { RpcSuccess } from "@/contract/rpc";

const gzip = promisify(compress);
/** Below this, compressing costs more than it saves. */
const WORTH_COMPRESSING = 14_000;

/** What keeping a reply takes beside its body. */
const OVERHEAD_BYTES = 1024;
const BYTES_PER_PLACE = 8;

/** Shorter lists are told as a whole. */
const LONG = 500;
const NEW_LINE = Buffer.from("\n");
/** What follows the items of a long list. */
const END = "]}}";
const CHUNK_BYTES = 256 * 1024;

export interface Reply {
  body: Buffer;
  isCompressed: boolean;
}

/** What was written of items that can't have changed since. */
const texts = new WeakMap<object, Buffer>();
function textOf(item: object): Buffer {
  const known = texts.get(item);
  if (known) return known;
  const text = Buffer.from(`,${JSON.stringify(item)}`);
  if (Object.isFrozen(item)) texts.set(item, text);
  return text;
}

/**
 * A long list is written in lines, so that its reader can begin with the first, and others have their turn in between.
 * Of most items the text is as it was in the answer before.
 */
async function packLines({ data, ...envelope }: RpcSuccess, items: object[]): Promise<Reply> {
  const { items: _, ...rest } = data as { items: object[] };
  const around = JSON.stringify({ ...envelope, data: { ...rest, items: [] } });
  const gzip = createGzip({ level: 1, chunkSize: CHUNK_BYTES });
  const chunks: Buffer[] = [];
  gzip.on("data", (chunk) => chunks.push(chunk));
  gzip.write(around.slice(0, -END.length));
  for (let at = 0; at < items.length; at += LONG) {
    const line = Buffer.concat([NEW_LINE, ...items.slice(at, at + LONG).map(textOf)]);
    if (at === 0) line.write(" ", NEW_LINE.length);
    if (!gzip.write(line)) await once(gzip, "drain");
  }
  await finished(gzip.end(`\n${END}`));
  return { body: Buffer.concat(chunks), isCompressed: true };
}

/** An answer as it is sent. Whatever can't be written as JSON fails here and now, not in the promise. */
export function pack(answer: RpcSuccess): Promise<Reply> {
  const { items } = (answer.data ?? {}) as { items?: object[] };
  if (items && items.length > LONG) return packLines(answer, items);
  const body = Buffer.from(JSON.stringify(answer));
  if (body.length < WORTH_COMPRESSING) return Promise.resolve({ body, isCompressed: false });
  return gzip(body, { level: 1 }).then(
    (compressed) => ({ body: compressed, isCompressed: true }),
    // Short of memory. The answer is there all the same.
    () => ({ body, isCompressed: false }),
  );
}

/** A member who asks, with the firm's records as he sees them. */
export interface Asker {
  id: string;
  firm: Firm;
  /** Whose records the asked right covers. */
  scope: RoleGrantScope;
}

/** Long lists that were answered at one address, by the names that they were given. */
type Lists = Recent<string, object[]>;

/** An answer, ready for all who may have it. Whoever names a long list that he holds is told by that one. */
class KeptAnswer {
  /** By the held list. One is still being compressed for the first who asked, perhaps: the others wait for it. */
  readonly #replies = new Map<object[] | undefined, Promise<Reply>>();
  readonly #long?: RpcSuccess<{ items: object[] }>;
  bytes = OVERHEAD_BYTES;

  constructor(answer: RpcSuccess, lists: Lists) {
    const { items = [] } = (answer.data ?? {}) as { items?: object[] };
    if (items.length > LONG && items.every(Object.isFrozen)) {
      const list = randomUUID();
      lists.set(list, items, items.length * BYTES_PER_PLACE);
      this.#long = { ok: true, data: { ...(answer.data as object), items }, told: { list } };
    } else this.#send(answer);
  }

  replyTo(held: object[] | undefined): Promise<Reply> {
    const known = this.#replies.get(this.#long && held);
    return known ?? this.#send(held ? this.#since(held) : this.#long!, held);
  }

  #since(held: object[]): RpcSuccess {
    const { data, told } = this.#long!;
    return {
      ok: true,
      data: { ...data, items: sinceHeld(held, data.items) },
      told: { list: told!.list, isSinceHeld: true },
    };
  }

  #send(answer: RpcSuccess, held?: object[]): Promise<Reply> {
    const reply = pack(answer);
    this.#replies.set(held, reply);
    reply.then(({ body }) => {
      this.bytes += body.length;
    });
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
  async replyTo(
    asker: Asker,
    url: string,
    heldList: string,
    answer: () => Promise<RpcSuccess>,
  ): Promise<Reply> {
    const day = `${this.clock.today()} ${this.clock.attendanceDay()}`;
    const { firm } = asker;
    const address = `${firm.id} ${url}`;
    const asked: Asked = this.#asked.get(address) ?? {
      facets: new Set(),
      replies: new Map(),
      lists: new Recent(MOST_BYTES / 40),
    };
    while (asked.making) await asked.making;
    let kept = asked.replies.get(likeness(asker, asked.facets));
    if (kept?.day !== day || !kept.firm.isUnchanged) {
      const making = answer();
      // What waits for something outside lets nobody else wait.
      if (!firm.reading.isPassing) {
        asked.making = making.catch(() => {}).finally(() => delete asked.making);
        this.#keep(address, asked);
      }
      const given = await making;
      if (firm.reading.isPassing) return pack(given);
      for (const facet of firm.reading.facets) asked.facets.add(facet);
      const alike = likeness(asker, asked.facets);
      kept = { answer: new KeptAnswer(given, asked.lists), day, firm };
      asked.replies.set(alike, kept);
      this.#keep(address, asked);
    }
    const reply = await kept.answer.replyTo(asked.lists.get(heldList));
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
