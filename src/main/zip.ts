import { createInflateRaw } from "node:zlib";

export interface ZippedFile {
  isPacked: boolean;
  bytes: Buffer;
}

/** The files in an archive, by their names. */
export function readZip(archive: Buffer): Map<string, ZippedFile> {
  const files = new Map<string, ZippedFile>();
  let at = archive.readUInt32LE(archive.lastIndexOf("PK\x05\x06", undefined, "latin1") + 16);
  while (archive.toString("latin1", at, at + 4) === "PK\x01\x02") {
    const nameEnd = at + 46 + archive.readUInt16LE(at + 28);
    const extraEnd = nameEnd + archive.readUInt16LE(at + 30);
    // Some programs leave a mark where a number belongs, and write it into a field of its own.
    let extra = nameEnd;
    while (extra < extraEnd && archive.readUInt16LE(extra) !== 1)
      extra += 4 + archive.readUInt16LE(extra + 2);
    extra += 4;
    const [, size, offset] = [at + 24, at + 20, at + 42].map((place) => {
      const number = archive.readUInt32LE(place);
      if (number !== 0xffffffff) return number;
      extra += 8;
      return Number(archive.readBigUInt64LE(extra - 8));
    });
    const start = offset + 30 + archive.readUInt16LE(offset + 26) + archive.readUInt16LE(offset + 28);
    files.set(archive.toString("utf8", at + 46, nameEnd), {
      isPacked: archive.readUInt16LE(at + 10) !== 0,
      bytes: archive.subarray(start, start + size),
    });
    at = extraEnd + archive.readUInt16LE(at + 32);
  }
  return files;
}

/** A file's text, piece by piece: some unfold to a thousand times their size. */
export async function* unzipText({ isPacked, bytes }: ZippedFile): AsyncGenerator<string> {
  const decoder = new TextDecoder();
  if (!isPacked) return yield decoder.decode(bytes);
  const inflate = createInflateRaw({ chunkSize: 1 << 16 });
  inflate.end(bytes);
  for await (const piece of inflate) yield decoder.decode(piece, { stream: true });
}
