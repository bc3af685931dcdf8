import { promisify } from "node:util";
import { gzip as compress } from "node:zlib";
import type { Clock } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import type { Reading } from "@server/store/reading";
import type { RoleGrantScope } from "@/contract/choices/roles";
import type { RpcSuccess } from "@/contract/rpc";

const gzip = promisify(compress);
/** Below this, compressing costs more than it saves. */
const WORTH_COMPRESSING = 14_000;

const KEPT_AT_MOST_BYTES = 64 * 1024 * 1024;
/** What keeping a reply takes beside its body. */
const OVERHEAD_BYTES = 1024;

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
  texts.set(item, text);
  return text;
}

/** The answer's text. A long list is put together of its items' texts: most are as they were in the answer before. */
function write(answer: RpcSuccess): Buffer {
  const { items, ...rest } = (answer.data ?? {}) as { items?: object[] };
  if (!items?.length || !items.every(Object.isFrozen)) return Buffer.from(JSON.stringify(answer));
  const around = JSON.stringify({ ...answer, data: { ...rest, items: [] } });
  const place = around.lastIndexOf("[]") + 1;
  const [first, ...others] = items.map(textOf);
  const parts = [
    Buffer.from(around.slice(0, place)),
    first.subarray(1),
    ...others,
    Buffer.from(around.slice(place)),
  ];
  return Buffer.concat(parts);
}

/** An answer as it is sent. Whatever can't be written as JSON fails here and now, not in the promise. */
export function pack(answer: RpcSuccess): Promise<Reply> {
  const body = write(answer);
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

interface KeptReply {
  /** Still being compressed for the first who asked, perhaps: the others wait for it. */
  reply: Promise<Reply>;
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
}

/**
 * Replies to what is asked for again and again: when something changes, every open window loads the same lists anew.
 *
 * An answer follows from its address, the firm's day, the tables it was read from and the facets of whoever asked. So a
 * kept one is right for everybody who is alike in these facets, until one of the tables changes or the day ends. That
 * holds for facets that came up with somebody else too: being alike in more than it takes does no harm.
 */
export class KeptReplies {
  readonly #asked = new Map<string, Asked>();
  #bytes = 0;

  constructor(private readonly clock: Clock) {}

  /** The reply to a member: a kept one, or one that is made now. */
  async replyTo(asker: Asker, url: string, answer: () => Promise<RpcSuccess>): Promise<Reply> {
    const day = `${this.clock.today()} ${this.clock.attendanceDay()}`;
    const { firm } = asker;
    const address = `${firm.id} ${url}`;
    const asked: Asked = this.#asked.get(address) ?? { facets: new Set(), replies: new Map() };
    const known = asked.replies.get(likeness(asker, asked.facets));
    if (known && known.day === day && known.firm.isUnchanged) return known.reply;

    const given = await answer();
    const reply = pack(given);
    if (!firm.reading.isPassing) {
      for (const facet of firm.reading.facets) asked.facets.add(facet);
      asked.replies.set(likeness(asker, asked.facets), { reply, day, firm });
      this.#asked.set(address, asked);
      this.#makeRoom(address.length + OVERHEAD_BYTES + (await reply).body.length);
    }
    return reply;
  }

  /** Forgets all when there is too much. Most of it is outdated by then, and what is still asked for is soon back. */
  #makeRoom(bytes: number): void {
    this.#bytes += bytes;
    if (this.#bytes <= KEPT_AT_MOST_BYTES) return;
    this.#asked.clear();
    this.#bytes = 0;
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
