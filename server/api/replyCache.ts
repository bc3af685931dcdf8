import { randomUUID } from "node:crypto";
import type { Clock } from "@server/store/clock";
import type { Firm } from "@server/store/firm";
import { LruCache, MAX_HEAP_BYTES } from "@server/store/lruCache";
import type { ReadDependencies } from "@server/store/readDependencies";
import type { RoleGrantScope } from "@/contract/constants/roles";
import { findListChanges } from "@/contract/listChanges";
import type { RpcSuccess } from "@/contract/rpc";
import { compressReply, type Encoding, findLongList, type Reply } from "./compressReply";

/** Estimated memory for a cached reply, in addition to its body. */
const OVERHEAD_BYTES = 1024;
/**
 * Estimated memory for each item of a cached list: for a reference to a record that other lists contain too, and for a
 * record that only this list contains.
 */
const BYTES_PER_REFERENCE = 8;
const BYTES_PER_RECORD = 4096;

/** A staff member who sends a request, with the firm's records that they may see. */
export interface StaffSender {
  id: string;
  firm: Firm;
  /** The scope of the right that the operation requires. */
  scope: RoleGrantScope;
}

interface ReplyOptions {
  /** The id of the long list that the caller already has. */
  callerListId: string;
  encoding: Encoding;
}

/** Long lists that were sent for one URL, by their ids. */
type SentLists = LruCache<string, object[]>;

/**
 * An answer that is sent to all callers who may see the same. A caller who already has an older version of a long list
 * gets only the changes.
 */
class CachedAnswer {
  /** Replies by the list that the caller already has. While one is being compressed, further callers wait for it. */
  readonly #replies = new Map<object[] | undefined, Promise<Reply>>();
  readonly #list?: { id: string; items: object[]; rest: object };
  bytes = OVERHEAD_BYTES;

  constructor(
    answer: RpcSuccess,
    private readonly lists: SentLists,
    private readonly encoding: Encoding,
  ) {
    const items = findLongList(answer);
    if (items?.every(Object.isFrozen)) {
      this.#list = { id: randomUUID(), items, rest: answer.data as object };
      lists.set(this.#list.id, items, items.length * BYTES_PER_REFERENCE);
    } else this.#compressAndCache(undefined, answer);
  }

  getReply(callerListId: string): Promise<Reply> {
    const callerItems = this.#list && this.lists.get(callerListId);
    return (
      this.#replies.get(callerItems) ??
      this.#compressAndCache(callerItems, this.#createListAnswer(callerItems))
    );
  }

  #createListAnswer(callerItems: object[] | undefined): RpcSuccess {
    const { id, items, rest } = this.#list!;
    if (!callerItems) return { ok: true, told: { list: id }, data: rest };
    const changes = findListChanges(callerItems, items);
    const changedCount = changes.filter((part) => !Array.isArray(part)).length;
    // Each changed record takes memory twice, because the older list still contains its previous version.
    this.lists.set(id, items, items.length * BYTES_PER_REFERENCE + changedCount * BYTES_PER_RECORD);
    return { ok: true, told: { list: id, isSinceHeld: true }, data: { ...rest, items: changes } };
  }

  #compressAndCache(callerItems: object[] | undefined, answer: RpcSuccess): Promise<Reply> {
    const reply = compressReply(answer, this.encoding);
    this.#replies.set(callerItems, reply);
    reply.then(
      ({ body }) => {
        this.bytes += body.length;
      },
      // The next request tries again.
      () => this.#replies.delete(callerItems),
    );
    return reply;
  }
}

interface CachedReply {
  answer: CachedAnswer;
  /** The date in India and the attendance date on which the answer was created. */
  day: string;
  /** Its `isUnchanged` becomes false when a record changes that the answer depends on. */
  firm: Firm;
}

/** The cached replies for one URL of a firm. */
interface CachedAddress {
  /** The properties of callers on which any answer for this URL has depended so far. */
  facets: ReadDependencies["facets"];
  /** By the result of `createReplyKey`. */
  replies: Map<string, CachedReply>;
  lists: SentLists;
  /** Further requests for this URL wait for the running one, because its answer may be right for them too. */
  runningRequest?: Promise<unknown>;
}

const createCachedAddress = (): CachedAddress => ({
  facets: new Set(),
  replies: new Map(),
  lists: new LruCache(MAX_HEAP_BYTES / 40),
});

/**
 * Caches replies, because after each change all open windows of a firm load the same lists again.
 *
 * A reply depends on its URL, the date, the tables that were read, and some properties of the caller, which are called
 * facets. A cached reply is sent to all callers with the same facets, until one of the tables changes or the day ends.
 * The facets of a URL are collected from all its callers. Comparing more facets than necessary is safe: it only means
 * that fewer callers share a reply.
 */
export class ReplyCache {
  readonly #cachedAddresses = new LruCache<string, CachedAddress>(MAX_HEAP_BYTES / 10);

  constructor(private readonly clock: Clock) {}

  /** Returns the cached reply, or calls `run` and caches its answer. */
  async getReply(
    sender: StaffSender,
    url: string,
    options: ReplyOptions,
    run: () => Promise<RpcSuccess>,
  ): Promise<Reply> {
    const day = `${this.clock.today()} ${this.clock.attendanceDay()}`;
    const { firm } = sender;
    const { callerListId, encoding } = options;
    const addressKey = `${firm.id} ${encoding} ${url}`;
    const cachedAddress = this.#cachedAddresses.get(addressKey) ?? createCachedAddress();
    while (cachedAddress.runningRequest) await cachedAddress.runningRequest;
    const isCurrent = (reply: CachedReply) => reply.day === day && reply.firm.isUnchanged;
    let cachedReply = cachedAddress.replies.get(createReplyKey(sender, cachedAddress.facets));
    if (!cachedReply || !isCurrent(cachedReply)) {
      const runningAnswer = run();
      // Other callers don't wait for an answer that can't be cached.
      if (!firm.dependencies.isUncacheable) {
        cachedAddress.runningRequest = runningAnswer
          .catch(() => {})
          .finally(() => delete cachedAddress.runningRequest);
        this.#updateSize(addressKey, cachedAddress);
      }
      const answer = await runningAnswer;
      if (firm.dependencies.isUncacheable) return this.#replyUncached(addressKey, options, answer);
      for (const facet of firm.dependencies.facets) cachedAddress.facets.add(facet);
      for (const [key, reply] of cachedAddress.replies)
        if (!isCurrent(reply)) cachedAddress.replies.delete(key);
      cachedReply = { answer: new CachedAnswer(answer, cachedAddress.lists, encoding), day, firm };
      cachedAddress.replies.set(createReplyKey(sender, cachedAddress.facets), cachedReply);
      this.#updateSize(addressKey, cachedAddress);
    }
    const reply = await cachedReply.answer.getReply(callerListId);
    this.#updateSize(addressKey, cachedAddress);
    return reply;
  }

  /** Sends only the changes if the caller already has an older version of a long list. */
  #replyUncached(
    addressKey: string,
    { callerListId, encoding }: ReplyOptions,
    answer: RpcSuccess,
  ): Promise<Reply> {
    if (!findLongList(answer)) return compressReply(answer, encoding);
    const cachedAddress = this.#cachedAddresses.get(addressKey) ?? createCachedAddress();
    const reply = new CachedAnswer(answer, cachedAddress.lists, encoding).getReply(callerListId);
    this.#updateSize(addressKey, cachedAddress);
    return reply;
  }

  #updateSize(addressKey: string, cachedAddress: CachedAddress): void {
    let bytes = addressKey.length + cachedAddress.lists.size;
    for (const { answer } of cachedAddress.replies.values()) bytes += answer.bytes;
    this.#cachedAddresses.set(addressKey, cachedAddress, bytes);
  }
}

/** Staff members with the same key get the same reply. */
function createReplyKey({ id, firm, scope }: StaffSender, facets: ReadDependencies["facets"]): string {
  const values = [...facets].map((facet) => {
    if (facet === "caller") return id;
    if (facet === "scope") return scope === "all" ? scope : `${scope} ${id}`;
    return firm.visibilityCacheKey(facet);
  });
  return values.join("\n");
}
