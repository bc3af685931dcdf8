export interface ImageInfo {
  kind: "png" | "jpeg" | "gif" | "webp" | "bmp";
  width: number;
  height: number;
}

const MOST_MEGAPIXELS = 25;

/** Why a picture of that size is refused: decoding takes up to 16 bytes a pixel, however small the file is. */
export function imageSizeError({ width, height }: ImageInfo): string | undefined {
  const megapixels = (width * height) / 1_000_000;
  if (megapixels <= MOST_MEGAPIXELS) return undefined;
  return `This picture has ${Math.ceil(megapixels)} megapixels, and ${MOST_MEGAPIXELS} is the most. Choose a smaller one.`;
}

/** What kind of picture a file is and how large, whatever its name says. Nothing is decoded for it. */
export function readImageInfo(file: Uint8Array): ImageInfo | undefined {
  const sizes = { png: sizeOfPng, jpeg: sizeOfJpeg, gif: sizeOfGif, webp: sizeOfWebp, bmp: sizeOfBmp };
  for (const [kind, sizeOf] of Object.entries(sizes)) {
    const [width, height] = sizeOf(file) ?? [];
    // A file that ends within its head reads as zeros from there.
    if (width && height) return { kind: kind as ImageInfo["kind"], width, height };
  }
  return undefined;
}

type Size = [width: number, height: number] | undefined;

function numberAt(file: Uint8Array, at: number, length: number): number {
  let number = 0;
  for (let index = at; index < at + length; index++) number = number * 256 + (file[index] ?? 0);
  return number;
}
const littleAt = (file: Uint8Array, at: number, length: number) =>
  numberAt(file.slice(at, at + length).reverse(), 0, length);
const textAt = (file: Uint8Array, at: number, length: number) =>
  String.fromCharCode(...file.subarray(at, at + length));

function sizeOfPng(file: Uint8Array): Size {
  if (textAt(file, 0, 8) !== "\x89PNG\r\n\x1a\n") return undefined;
  let largest: Size;
  // There should be one head, but where a file has more, decoders differ in which they believe.
  for (let at = 8; at < file.length; at += 12 + numberAt(file, at, 4)) {
    if (textAt(file, at + 4, 4) !== "IHDR") continue;
    const [width, height] = [numberAt(file, at + 8, 4), numberAt(file, at + 12, 4)];
    if (!largest || width * height > largest[0] * largest[1]) largest = [width, height];
  }
  return largest;
}

function sizeOfJpeg(file: Uint8Array): Size {
  if (numberAt(file, 0, 2) !== 0xffd8) return undefined;
  for (let at = 2; at < file.length; ) {
    if (file[at++] !== 0xff) continue;
    const marker = file[at];
    // The frame, of whichever process. Three of the sixteen numbers mean something else.
    if (marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker)) {
      return [numberAt(file, at + 6, 2), numberAt(file, at + 4, 2)];
    }
    // What the camera noted is passed over as one: its thumbnail has a frame as well.
    const standsAlone = marker <= 0x01 || marker === 0xff || (marker >= 0xd0 && marker <= 0xd9);
    if (!standsAlone) at += 1 + numberAt(file, at + 1, 2);
  }
  return undefined;
}

function sizeOfGif(file: Uint8Array): Size {
  if (!/^GIF8[79]a$/.test(textAt(file, 0, 6))) return undefined;
  const flags = file[10];
  let at = 13 + (flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0);
  // Extensions: two bytes, then blocks that each begin with their length, up to an empty one.
  while (file[at] === 0x21) {
    at += 2;
    while (file[at]) at += 1 + file[at];
    at++;
  }
  // A first frame that is larger than the picture enlarges it.
  const end = (side: number) =>
    file[at] === 0x2c ? littleAt(file, at + 1 + side, 2) + littleAt(file, at + 5 + side, 2) : 0;
  return [Math.max(littleAt(file, 6, 2), end(0)), Math.max(littleAt(file, 8, 2), end(2))];
}

function sizeOfWebp(file: Uint8Array): Size {
  if (textAt(file, 0, 4) !== "RIFF" || textAt(file, 8, 4) !== "WEBP") return undefined;
  switch (textAt(file, 12, 4)) {
    case "VP8 ":
      return [littleAt(file, 26, 2) & 0x3fff, littleAt(file, 28, 2) & 0x3fff];
    case "VP8L": {
      const sides = littleAt(file, 21, 4);
      return [(sides & 0x3fff) + 1, ((sides >>> 14) & 0x3fff) + 1];
    }
    case "VP8X":
      return [littleAt(file, 24, 3) + 1, littleAt(file, 27, 3) + 1];
  }
  return undefined;
}

function sizeOfBmp(file: Uint8Array): Size {
  // Two letters alone would take many a text for a picture.
  if (textAt(file, 0, 2) !== "BM" || numberAt(file, 6, 4) !== 0) return undefined;
  if (littleAt(file, 14, 4) === 12) return [littleAt(file, 18, 2), littleAt(file, 20, 2)];
  // Rows from top to bottom have a negative height.
  return [littleAt(file, 18, 4), Math.abs(littleAt(file, 22, 4) | 0)];
}
