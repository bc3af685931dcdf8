import { createInflateRaw } from "node:zlib";

export interface ZippedFile {
  isCompressed: boolean;
  bytes: Buffer;
}

/** The keys are the files' paths. */
export function readZip(archive: Buffer): Map<string, ZippedFile> {
  const files = new Map<string, ZippedFile>();
  let entryStart = archive.readUInt32LE(archive.lastIndexOf("PK\x05\x06", undefined, "latin1") + 16);
  while (archive.toString("latin1", entryStart, entryStart + 4) === "PK\x01\x02") {
    const nameEnd = entryStart + 46 + archive.readUInt16LE(entryStart + 28);
    const extraEnd = nameEnd + archive.readUInt16LE(entryStart + 30);
    // ZIP64 archives have 0xffffffff in place of a number, which is in the extra field with the id 1.
    let extra = nameEnd;
    while (extra < extraEnd && archive.readUInt16LE(extra) !== 1)
      extra += 4 + archive.readUInt16LE(extra + 2);
    extra += 4;
    const [, size, offset] = [entryStart + 24, entryStart + 20, entryStart + 42].map((position) => {
      const number = archive.readUInt32LE(position);
      if (number !== 0xffffffff) return number;
      extra += 8;
      return Number(archive.readBigUInt64LE(extra - 8));
    });
    const start = offset + 30 + archive.readUInt16LE(offset + 26) + archive.readUInt16LE(offset + 28);
    files.set(archive.toString("utf8", entryStart + 46, nameEnd), {
      isCompressed: archive.readUInt16LE(entryStart + 10) !== 0,
      bytes: archive.subarray(start, start + size),
    });
    entryStart = extraEnd + archive.readUInt16LE(entryStart + 32);
  }
  return files;
}

/** Yields the text in chunks, because some files are a thousand times larger when decompressed. */
export async function* unzipText({ isCompressed, bytes }: ZippedFile): AsyncGenerator<string> {
  const decoder = new TextDecoder();
  if (!isCompressed) return yield decoder.decode(bytes);
  const inflate = createInflateRaw({ chunkSize: 1 << 16 });
  inflate.end(bytes);
  for await (const piece of inflate) yield decoder.decode(piece, { stream: true });
}
