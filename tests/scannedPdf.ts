import { createPdf, createPdfStream } from "@server/demo/plainPdf";

const toFourBytes = (value: number) => Buffer.from([0, 0, 0, value]);
const createSegment = (segmentNumber: number, type: number, data: Buffer) =>
  Buffer.concat([toFourBytes(segmentNumber), Buffer.from([type, 0, 1]), toFourBytes(data.length), data]);

/**
 * Creates a PDF with an image in JBIG2, the format of many office scanners. The left half of the page is white, and the
 * right half black.
 */
export function createScannedPdf(): Buffer {
  const dimensions = Buffer.concat([32, 32, 0, 0].map(toFourBytes));
  // Coded like a fax: the first row has 16 white and 16 black pixels, and each other row is like the row above it.
  const bits = `001${"101010"}${"0000010111"}${"11".repeat(31)}${"000000000001".repeat(2)}`;
  const imageBytes = bits.match(/.{1,8}/g)!.map((byte) => Number.parseInt(byte.padEnd(8, "0"), 2));
  const scan = Buffer.concat([
    createSegment(0, 48, Buffer.concat([dimensions, Buffer.from([0, 0, 0])])),
    createSegment(1, 38, Buffer.concat([dimensions, Buffer.from([0, 1, ...imageBytes])])),
  ]);
  const format = "/Width 32 /Height 32 /ColorSpace /DeviceGray /BitsPerComponent 1 /Filter /JBIG2Decode";
  return createPdf(
    "595 0 0 842 0 0 cm /Scan Do",
    "/XObject << /Scan 5 0 R >>",
    createPdfStream(`/Type /XObject /Subtype /Image ${format}`, scan),
  );
}
