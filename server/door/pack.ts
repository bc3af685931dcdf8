import { pipeline } from "node:stream/promises";
import { promisify } from "node:util";
import { brotliCompress, constants, createBrotliCompress, createGzip, gzip } from "node:zlib";
import type { RpcSuccess } from "@/contract/rpc";

const CHUNK_BYTES = 256 * 1024;
const BROTLI = { params: { [constants.BROTLI_PARAM_QUALITY]: 4 }, chunkSize: CHUNK_BYTES };
const GZIP = { level: 1, chunkSize: CHUNK_BYTES };
/** Brotli makes a long list half as long, in twice the time. */
const COMPRESSION = {
  br: {
    whole: (body: Buffer) => promisify<Buffer, typeof BROTLI, Buffer>(brotliCompress)(body, BROTLI),
    inParts: () => createBrotliCompress(BROTLI),
  },
  gzip: {
    whole: (body: Buffer) => promisify<Buffer, typeof GZIP, Buffer>(gzip)(body, GZIP),
    inParts: () => createGzip(GZIP),
  },
};
export type Encoding = keyof typeof COMPRESSION;

/** The shorter one of those that whoever asks can read. */
export const encodingFor = (accepted: string | string[] | undefined): Encoding =>
  /\bbr\b/.test(String(accepted)) ? "br" : "gzip";

/** Below this, compressing costs more than it saves. */
const WORTH_COMPRESSING = 14_000;

/** Lists with more items than this are written in lines of so many. */
const LONG = 500;
const NEW_LINE = Buffer.from("\n");
/** What follows the items of a long list. */
const END = "]}}";

export interface Reply {
  body: Buffer;
  encoding?: Encoding;
}

/** An answer as it is sent. */
export function pack(answer: RpcSuccess, encoding: Encoding): Promise<Reply> {
  const items = longListIn(answer);
  if (items) return packLines(answer, items, encoding);
  const reply = uncompressed(answer);
  if (reply.body.length < WORTH_COMPRESSING) return Promise.resolve(reply);
  return COMPRESSION[encoding].whole(reply.body).then(
    (body) => ({ body, encoding }),
    () => reply,
  );
}

/** What is sent also when there is too little memory to compress it. */
const uncompressed = (answer: RpcSuccess): Reply => ({ body: Buffer.from(JSON.stringify(answer)) });

export function longListIn({ data }: RpcSuccess): object[] | undefined {
  const { items } = (data ?? {}) as { items?: object[] };
  return items && items.length > LONG ? items : undefined;
}

/**
 * A long list is written in lines, so that its reader can begin with the first, and others have their turn in between.
 * Of most items the text is as it was in the answer before.
 */
async function packLines(answer: RpcSuccess, items: object[], encoding: Encoding): Promise<Reply> {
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
    await pipeline(lines, COMPRESSION[encoding].inParts(), async (compressed) => {
      for await (const chunk of compressed) chunks.push(chunk);
    });
    return { body: Buffer.concat(chunks), encoding };
  } catch {
    return uncompressed(answer);
  }
}

/** What was written of items that can't have changed since. */
const texts = new WeakMap<object, Buffer>();
export function textOf(item: object): Buffer {
  const known = texts.get(item);
  if (known) return known;
  const text = Buffer.from(`,${JSON.stringify(item)}`);
  if (Object.isFrozen(item)) texts.set(item, text);
  return text;
}
