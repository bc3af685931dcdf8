import { promisify } from "node:util";
import { gzip as compress } from "node:zlib";
import type { Store } from "./store";
import type { TableName } from "./tables";

const gzip = promisify(compress);
/** Below this, compressing costs more than it saves. */
const WORTH_COMPRESSING = 2048;
const KEPT_AT_MOST_BYTES = 64 * 1024 * 1024;

export interface Reply {
  body: Buffer;
  isCompressed: boolean;
}
interface KeptReply extends Reply {
  day: string;
  versions: ReadonlyMap<TableName, number>;
}

export async function pack(value: unknown): Promise<Reply> {
  const body = Buffer.from(JSON.stringify(value));
  if (body.length < WORTH_COMPRESSING) return { body, isCompressed: false };
  return { body: await gzip(body, { level: 1 }), isCompressed: true };
}

/**
 * Finished answers, each for the one who asked, until a table that it was read from changes or the day ends.
 * When something changes, every open window asks again for the same lists.
 */
export class KeptReplies {
  readonly #replies = new Map<string, KeptReply>();
  #bytes = 0;

  constructor(private readonly store: Store) {}

  find(key: string, firmId: string, day: string): Reply | undefined {
    const reply = this.#replies.get(key);
    if (!reply) return undefined;
    const isCurrent =
      reply.day === day &&
      [...reply.versions].every(([table, version]) => this.store.version(firmId, table) === version);
    if (!isCurrent) this.#drop(key, reply);
    return isCurrent ? reply : undefined;
  }

  keep(key: string, reply: Reply, day: string, versions: ReadonlyMap<TableName, number>): void {
    const previous = this.#replies.get(key);
    if (previous) this.#drop(key, previous);
    this.#replies.set(key, { ...reply, day, versions });
    this.#bytes += reply.body.length;
    for (const [oldest, old] of this.#replies) {
      if (this.#bytes <= KEPT_AT_MOST_BYTES) break;
      this.#drop(oldest, old);
    }
  }

  #drop(key: string, reply: KeptReply): void {
    this.#replies.delete(key);
    this.#bytes -= reply.body.length;
  }
}
