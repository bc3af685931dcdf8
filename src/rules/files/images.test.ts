import { expect, test } from "vitest";
import { imageSizeError, readImageInfo } from "./images";

const bytesOf = (hex: string) =>
  Uint8Array.from(hex.replaceAll(" ", "").match(/../g) ?? [], (pair) => Number.parseInt(pair, 16));

const png = (sides: string) => `0000000d 49484452 ${sides} 0806000000 00000000`;
const PNG = `89504e470d0a1a0a ${png("00000bb8 000007d0")}`;
const jpegFrame = (marker: string) => `ff${marker} 000b 08 07d0 0bb8 01 011100`;
/** A JPEG's metadata, with a thumbnail that has its own size. */
const EXIF = "ffe1 0013 ffd8 ffc0 000b 08 0001 0001 01 011100 ffd9";
const gif = (screen: string) => `474946383961 ${screen} 80 0000 000000ffffff 21fe 022c2c 012c 00`;
const webp = (data: string) => `52494646 00000000 57454250 ${data}`;
const bmp = (data: string) => `424d 00000000 00000000 00000000 ${data}`;

test.each([
  ["a PNG", PNG],
  ["a PNG with a second, smaller header", `${PNG} ${png("00000001 00000001")}`],
  ["a PNG with a second, larger header", `89504e470d0a1a0a ${png("00000001 00000001")} ${PNG.slice(17)}`],
  ["a JPEG with a thumbnail", `ffd8 ${EXIF} ${jpegFrame("c0")}`],
  ["a progressive JPEG, after a table and a fill byte", `ffd8 ffc4 0004 c0c0 ff ${jpegFrame("c2")}`],
  ["a GIF", `${gif("b80b d007")} 2c 0000 0000 0100 0100`],
  ["a GIF whose first frame is larger than its screen", `${gif("0100 0100")} 2c 0800 0000 b00b d007`],
  ["a WebP", webp("56503820 00000000 000000 9d012a b80b d007")],
  ["a lossless WebP", webp("5650384c 00000000 2f b7cbf301")],
  ["an animated WebP", webp("56503858 0a000000 02000000 b70b00 cf0700")],
  ["a BMP with rows from top to bottom", bmp("28000000 b80b0000 30f8ffff")],
])("reads the size of %s", (_, hex) => {
  expect(readImageInfo(bytesOf(hex))).toMatchObject({ width: 3000, height: 2000 });
});

test.each([
  ["an empty file", ""],
  ["a PNG that ends in its header", PNG.slice(0, 40)],
  ["a PNG with a chunk of impossible length", "89504e470d0a1a0a ffffffff 49444154"],
  ["a JPEG that ends before its frame", "ffd8 ffe1 ffff ff"],
  ["a JPEG whose segments have no length", "ffd8 ffe1 0000 ffe1 0000"],
  ["a GIF that ends in its header", "474946383961 0100"],
  ["a PDF", "255044462d312e37"],
  ["a text that starts like a BMP", "424d5720696e766f69636573206f66206c6173742079656172"],
])("%s isn't an image", (_, hex) => {
  expect(readImageInfo(bytesOf(hex))).toBeUndefined();
});

test("an image can have 25 megapixels", () => {
  const refusal = (width: number, height: number) => imageSizeError({ kind: "png", width, height });
  expect(refusal(5000, 5000)).toBeUndefined();
  expect(refusal(5000, 5001)).toContain("26 megapixels");
});
