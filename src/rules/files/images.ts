export interface ImageInfo {
  kind: "png" | "jpeg" | "gif" | "webp" | "bmp";
  width: number;
  height: number;
}

const MAX_MEGAPIXELS = 25;

/**
 * The error for an image with too many pixels, or undefined. Decoding takes up to 16 bytes of memory per pixel, even
 * if the file is small.
 */
export function imageSizeError({ width, height }: ImageInfo): string | undefined {
  const megapixels = (width * height) / 1_000_000;
  if (megapixels <= MAX_MEGAPIXELS) return undefined;
  return `This image has ${Math.ceil(megapixels)} megapixels. The limit is ${MAX_MEGAPIXELS}. Choose a smaller image.`;
}

/** Detects an image's format and size from the file's content, without decoding the image. */
export function readImageInfo(file: Uint8Array): ImageInfo | undefined {
  const readers = {
    png: readPngSize,
    jpeg: readJpegSize,
    gif: readGifSize,
    webp: readWebpSize,
    bmp: readBmpSize,
  };
  for (const [kind, readSize] of Object.entries(readers)) {
    const [width, height] = readSize(file) ?? [];
    // If a file ends in its header, the missing bytes are read as 0.
    if (width && height) return { kind: kind as ImageInfo["kind"], width, height };
  }
  return undefined;
}

type Size = [width: number, height: number] | undefined;

function readNumber(file: Uint8Array, offset: number, length: number): number {
  let number = 0;
  for (let index = offset; index < offset + length; index++) number = number * 256 + (file[index] ?? 0);
  return number;
}
const readLittleEndian = (file: Uint8Array, offset: number, length: number) =>
  readNumber(file.slice(offset, offset + length).reverse(), 0, length);
const readText = (file: Uint8Array, offset: number, length: number) =>
  String.fromCharCode(...file.subarray(offset, offset + length));

function readPngSize(file: Uint8Array): Size {
  if (readText(file, 0, 8) !== "\x89PNG\r\n\x1a\n") return undefined;
  let largest: Size;
  // A valid PNG has one header. If there are several, decoders differ in which one they use, so the largest size
  // counts.
  for (let offset = 8; offset < file.length; offset += 12 + readNumber(file, offset, 4)) {
    if (readText(file, offset + 4, 4) !== "IHDR") continue;
    const [width, height] = [readNumber(file, offset + 8, 4), readNumber(file, offset + 12, 4)];
    if (!largest || width * height > largest[0] * largest[1]) largest = [width, height];
  }
  return largest;
}

function readJpegSize(file: Uint8Array): Size {
  if (readNumber(file, 0, 2) !== 0xffd8) return undefined;
  for (let offset = 2; offset < file.length; ) {
    if (file[offset++] !== 0xff) continue;
    const marker = file[offset];
    // The marker of a frame, which contains the size. 0xC4, 0xC8 and 0xCC aren't frames.
    if (marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker)) {
      return [readNumber(file, offset + 6, 2), readNumber(file, offset + 4, 2)];
    }
    // Skips whole segments, because a camera's metadata can contain a thumbnail with its own frame.
    const standsAlone = marker <= 0x01 || marker === 0xff || (marker >= 0xd0 && marker <= 0xd9);
    if (!standsAlone) offset += 1 + readNumber(file, offset + 1, 2);
  }
  return undefined;
}

function readGifSize(file: Uint8Array): Size {
  if (!/^GIF8[79]a$/.test(readText(file, 0, 6))) return undefined;
  const flags = file[10];
  let offset = 13 + (flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0);
  // Skips extensions. Each has two bytes and then blocks, which start with their length. An empty block is the last.
  while (file[offset] === 0x21) {
    offset += 2;
    while (file[offset]) offset += 1 + file[offset];
    offset++;
  }
  // A first frame that is larger than the GIF's screen enlarges the image.
  const frameEnd = (side: number) =>
    file[offset] === 0x2c
      ? readLittleEndian(file, offset + 1 + side, 2) + readLittleEndian(file, offset + 5 + side, 2)
      : 0;
  return [
    Math.max(readLittleEndian(file, 6, 2), frameEnd(0)),
    Math.max(readLittleEndian(file, 8, 2), frameEnd(2)),
  ];
}

function readWebpSize(file: Uint8Array): Size {
  if (readText(file, 0, 4) !== "RIFF" || readText(file, 8, 4) !== "WEBP") return undefined;
  switch (readText(file, 12, 4)) {
    case "VP8 ":
      return [readLittleEndian(file, 26, 2) & 0x3fff, readLittleEndian(file, 28, 2) & 0x3fff];
    case "VP8L": {
      const bits = readLittleEndian(file, 21, 4);
      return [(bits & 0x3fff) + 1, ((bits >>> 14) & 0x3fff) + 1];
    }
    case "VP8X":
      return [readLittleEndian(file, 24, 3) + 1, readLittleEndian(file, 27, 3) + 1];
  }
  return undefined;
}

function readBmpSize(file: Uint8Array): Size {
  // Many texts also start with "BM", so the reserved bytes are checked too.
  if (readText(file, 0, 2) !== "BM" || readNumber(file, 6, 4) !== 0) return undefined;
  if (readLittleEndian(file, 14, 4) === 12)
    return [readLittleEndian(file, 18, 2), readLittleEndian(file, 20, 2)];
  // The height is negative if the rows are stored from top to bottom.
  return [readLittleEndian(file, 18, 4), Math.abs(readLittleEndian(file, 22, 4) | 0)];
}
