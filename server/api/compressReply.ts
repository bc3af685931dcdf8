import { pipeline } from "node:stream/promises";
import { promisify } from "node:util";
import { brotliCompress, constants, createBrotliCompress, createGzip, gzip } from "node:zlib";
import type { RpcSuccess } from "@/contract/rpc";

const CHUNK_BYTES = 256 * 1024;
const BROTLI = { params: { [constants.BROTLI_PARAM_QUALITY]: 4 }, chunkSize: CHUNK_BYTES };
const GZIP = { level: 1, chunkSize: CHUNK_BYTES };
/** Compared with gzip, Brotli makes long lists half as long, but takes twice the time. */
const COMPRESSORS = {
  br: {
    compress: (body: Buffer) => promisify<Buffer, typeof BROTLI, Buffer>(brotliCompress)(body, BROTLI),
    createStream: () => createBrotliCompress(BROTLI),
  },
  gzip: {
    compress: (body: Buffer) => promisify<Buffer, typeof GZIP, Buffer>(gzip)(body, GZIP),
    createStream: () => createGzip(GZIP),
  },
};
export type Encoding = keyof typeof COMPRESSORS;

export const chooseEncoding = (acceptEncoding: string | string[] | undefined): Encoding =>
  /\bbr\b/.test(String(acceptEncoding)) ? "br" : "gzip";

/** Compressing shorter replies takes more time than it saves. */
const MIN_BYTES_TO_COMPRESS = 14_000;

/** Longer lists are sent in lines with this many items each. */
const LONG_LIST_LENGTH = 500;
const NEW_LINE = Buffer.from("\n");
/** The JSON text after the items of a long list. */
const LONG_LIST_END = "]}}";

export interface Reply {
  body: Buffer;
  encoding?: Encoding;
}

/** Serializes an answer, and compresses it if it is long enough. */
export function compressReply(answer: RpcSuccess, encoding: Encoding): Promise<Reply> {
  const items = findLongList(answer);
  if (items) return compressLongList(answer, items, encoding);
  const reply = createUncompressedReply(answer);
  if (reply.body.length < MIN_BYTES_TO_COMPRESS) return Promise.resolve(reply);
  return COMPRESSORS[encoding].compress(reply.body).then(
    (body) => ({ body, encoding }),
    () => reply,
  );
}

/** Also used if there is too little memory to compress an answer. */
const createUncompressedReply = (answer: RpcSuccess): Reply => ({
  body: Buffer.from(JSON.stringify(answer)),
});

export function findLongList({ data }: RpcSuccess): object[] | undefined {
  const { items } = (data ?? {}) as { items?: object[] };
  return items && items.length > LONG_LIST_LENGTH ? items : undefined;
}

/**
 * Writes a long list in several lines. The reader can parse them one by one, and the server handles other requests in
 * between. Most items haven't changed since the last answer, so their text is cached.
 */
async function compressLongList(answer: RpcSuccess, items: object[], encoding: Encoding): Promise<Reply> {
  const { data, ...envelope } = answer;
  function* serializeLines() {
    const { items: _, ...rest } = data as { items: object[] };
    const emptyAnswer = JSON.stringify({ ...envelope, data: { ...rest, items: [] } });
    yield emptyAnswer.slice(0, -LONG_LIST_END.length);
    for (let at = 0; at < items.length; at += LONG_LIST_LENGTH) {
      const line = Buffer.concat([NEW_LINE, ...items.slice(at, at + LONG_LIST_LENGTH).map(serializeItem)]);
      // `serializeItem` puts a comma before each item, but the first one mustn't have any.
      if (at === 0) line.write(" ", NEW_LINE.length);
      yield line;
    }
    yield `\n${LONG_LIST_END}`;
  }
  const chunks: Buffer[] = [];
  try {
    await pipeline(serializeLines, COMPRESSORS[encoding].createStream(), async (compressed) => {
      for await (const chunk of compressed) chunks.push(chunk);
    });
    return { body: Buffer.concat(chunks), encoding };
  } catch {
    return createUncompressedReply(answer);
  }
}

/** The JSON text of frozen items, which can't change. */
const serializedItems = new WeakMap<object, Buffer>();
export function serializeItem(item: object): Buffer {
  const cached = serializedItems.get(item);
  if (cached) return cached;
  const text = Buffer.from(`,${JSON.stringify(item)}`);
  if (Object.isFrozen(item)) serializedItems.set(item, text);
  return text;
}
