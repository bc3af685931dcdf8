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

/** What a staff member may access with a request. Replies are cached by it. */
export interface StaffAccess {
  /** The staff member's id. */
  id: string;
  firm: Firm;
  /** The scope of the right that the operation requires. */
  scope: RoleGrantScope;
}

interface ReplyOptions {
  /** The id of the older version of a long list that the caller already has. */
  previousListId: string;
  encoding: Encoding;
}

/** Long lists that were sent for one URL, by their ids. */
type SentLists = LruCache<string, object[]>;

/**
 * An answer that is sent to all callers who may see the same. A caller who already has an older version of a long list
 * gets only the changes.
 */
class CachedAnswer {
  /**
   * The compressed replies, by the older version of the list that the caller already has, because each reply contains
   * only the changes since that version. For callers without an older version, the key is undefined. While a reply is
   * being compressed, further callers wait for it.
   */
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

  getReply(previousListId: string): Promise<Reply> {
    const previousItems = this.#list && this.lists.get(previousListId);
    return (
      this.#replies.get(previousItems) ??
      this.#compressAndCache(previousItems, this.#createListAnswer(previousItems))
    );
  }

  #createListAnswer(previousItems: object[] | undefined): RpcSuccess {
    const { id, items, rest } = this.#list!;
    if (!previousItems) return { ok: true, told: { list: id }, data: rest };
    const changes = findListChanges(previousItems, items);
    const changedCount = changes.filter((part) => !Array.isArray(part)).length;
    // Each changed record takes memory twice, because the older list still contains its previous version.
    this.lists.set(id, items, items.length * BYTES_PER_REFERENCE + changedCount * BYTES_PER_RECORD);
    return { ok: true, told: { list: id, isSinceHeld: true }, data: { ...rest, items: changes } };
  }

  #compressAndCache(previousItems: object[] | undefined, answer: RpcSuccess): Promise<Reply> {
    const reply = compressReply(answer, this.encoding);
    this.#replies.set(previousItems, reply);
    reply.then(
      ({ body }) => {
        this.bytes += body.length;
      },
      // The next request tries again.
      () => this.#replies.delete(previousItems),
    );
    return reply;
  }
}

interface CachedReply {
  answer: CachedAnswer;
  /**
   * Today's date and `attendanceDay()` when the answer was created, because it may depend on them: "2027-01-05
   * 2027-01-05".
   */
  dates: string;
  /** Its `isUnchanged` becomes false when a record changes that the answer depends on. */
  firm: Firm;
}

/** The cached replies for one URL of a firm. */
interface UrlCache {
  /** The properties of callers on which any answer for this URL has depended so far. */
  facets: ReadDependencies["facets"];
  /** By the result of `createReplyKey`. */
  replies: Map<string, CachedReply>;
  lists: SentLists;
  /** Further requests for this URL wait for the running one, because its answer may be right for them too. */
  runningRequest?: Promise<unknown>;
}

const createUrlCache = (): UrlCache => ({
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
  readonly #urlCaches = new LruCache<string, UrlCache>(MAX_HEAP_BYTES / 10);

  constructor(private readonly clock: Clock) {}

  /** Returns the cached reply, or calls `run` and caches its answer. */
  async getReply(
    access: StaffAccess,
    url: string,
    options: ReplyOptions,
    run: () => Promise<RpcSuccess>,
  ): Promise<Reply> {
    const dates = `${this.clock.today()} ${this.clock.attendanceDay()}`;
    const { firm } = access;
    const { previousListId, encoding } = options;
    const urlKey = `${firm.id} ${encoding} ${url}`;
    const urlCache = this.#urlCaches.get(urlKey) ?? createUrlCache();
    while (urlCache.runningRequest) await urlCache.runningRequest;
    const isCurrent = (reply: CachedReply) => reply.dates === dates && reply.firm.isUnchanged;
    let cachedReply = urlCache.replies.get(createReplyKey(access, urlCache.facets));
    if (!cachedReply || !isCurrent(cachedReply)) {
      const runningAnswer = run();
      // Other callers don't wait for an answer that can't be cached.
      if (!firm.dependencies.isUncacheable) {
        urlCache.runningRequest = runningAnswer.catch(() => {}).finally(() => delete urlCache.runningRequest);
        this.#updateSize(urlKey, urlCache);
      }
      const answer = await runningAnswer;
      if (firm.dependencies.isUncacheable) return this.#replyUncached(urlKey, options, answer);
      for (const facet of firm.dependencies.facets) urlCache.facets.add(facet);
      for (const [key, reply] of urlCache.replies) if (!isCurrent(reply)) urlCache.replies.delete(key);
      cachedReply = { answer: new CachedAnswer(answer, urlCache.lists, encoding), dates, firm };
      urlCache.replies.set(createReplyKey(access, urlCache.facets), cachedReply);
      this.#updateSize(urlKey, urlCache);
    }
    const reply = await cachedReply.answer.getReply(previousListId);
    this.#updateSize(urlKey, urlCache);
    return reply;
  }

  /** Sends only the changes if the caller already has an older version of a long list. */
  #replyUncached(
    urlKey: string,
    { previousListId, encoding }: ReplyOptions,
    answer: RpcSuccess,
  ): Promise<Reply> {
    if (!findLongList(answer)) return compressReply(answer, encoding);
    const urlCache = this.#urlCaches.get(urlKey) ?? createUrlCache();
    const reply = new CachedAnswer(answer, urlCache.lists, encoding).getReply(previousListId);
    this.#updateSize(urlKey, urlCache);
    return reply;
  }

  #updateSize(urlKey: string, urlCache: UrlCache): void {
    let bytes = urlKey.length + urlCache.lists.size;
    for (const { answer } of urlCache.replies.values()) bytes += answer.bytes;
    this.#urlCaches.set(urlKey, urlCache, bytes);
  }
}

/** Staff members with the same key get the same reply. */
function createReplyKey({ id, firm, scope }: StaffAccess, facets: ReadDependencies["facets"]): string {
  const values = [...facets].map((facet) => {
    if (facet === "caller") return id;
    if (facet === "scope") return scope === "all" ? scope : `${scope} ${id}`;
    return firm.visibilityCacheKey(facet);
  });
  return values.join("\n");
}
