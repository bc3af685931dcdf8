import { pipeline } from "node:stream/promises";
import { promisify } from "node:util";
import { gzip as compress, createGzip } from "node:zlib";
import type { RpcSuccess } from "@/contract/rpc";

const gzip = promisify(compress);
/** Below this, compressing costs more than it saves. */
const WORTH_COMPRESSING = 14_000;
const CHUNK_BYTES = 256 * 1024;

/** Lists with more items than this are written in lines of so many. */
export const LONG = 500;
const NEW_LINE = Buffer.from("\n");
/** What follows the items of a long list. */
const END = "]}}";

export interface Reply {
  body: Buffer;
  isCompressed: boolean;
}

/** An answer as it is sent. */
export function pack(answer: RpcSuccess): Promise<Reply> {
  const items = longListIn(answer);
  if (items) return packLines(answer, items);
  const reply = uncompressed(answer);
  if (reply.body.length < WORTH_COMPRESSING) return Promise.resolve(reply);
  return gzip(reply.body, { level: 1 }).then(
    (body) => ({ body, isCompressed: true }),
    () => reply,
  );
}

/** What is sent also when there is too little memory to compress it. */
const uncompressed = (answer: RpcSuccess): Reply => ({
  body: Buffer.from(JSON.stringify(answer)),
  isCompressed: false,
});

export function longListIn({ data }: RpcSuccess): object[] | undefined {
  const { items } = (data ?? {}) as { items?: object[] };
  return items && items.length > LONG ? items : undefined;
}

/**
 * A long list is written in lines, so that its reader can begin with the first, and others have their turn in between.
 * Of most items the text is as it was in the answer before.
 */
async function packLines(answer: RpcSuccess, items: object[]): Promise<Reply> {
  const { data, ...envelope } = answer;
  function* lines() {
    const { items: _, ...rest } = data as { items: object[] };
    const around = JSON.stringify({ ...envelope, data: { ...rest, items: [] } });
    yield around.slice(0, -END.length);
    for (let at = 0; at < items.length; at += LONG) {
      const line = Buffer.concat([NEW_LINE, ...items.slice(at, at + LONG).map(textOf)]);
      // The first has no comma before it.
      if (at === 0) line.write(" ", NEW_LINE.length);
      yield line;
    }
    yield `\n${END}`;
  }
  const chunks: Buffer[] = [];
  try {
    await pipeline(lines, createGzip({ level: 1, chunkSize: CHUNK_BYTES }), async (compressed) => {
      for await (const chunk of compressed) chunks.push(chunk);
    });
    return { body: Buffer.concat(chunks), isCompressed: true };
  } catch {
    return uncompressed(answer);
  }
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
