import { createPdf, createPdfStream } from "@server/demo/plainPdf";

const number = (value: number) => Buffer.from([0, 0, 0, value]);
const segment = (order: number, type: number, data: Buffer) =>
  Buffer.concat([number(order), Buffer.from([type, 0, 1]), number(data.length), data]);

/** A page as office scanners pack it, in JBIG2: its left half is white, its right one black. */
export function createScannedPdf(): Buffer {
  const place = Buffer.concat([32, 32, 0, 0].map(number));
  // The first row spells out its two runs of 16. In all others the edges stand where they stood above.
  const bits = `001${"101010"}${"0000010111"}${"11".repeat(31)}${"000000000001".repeat(2)}`;
  const rows = bits.match(/.{1,8}/g)!.map((byte) => Number.parseInt(byte.padEnd(8, "0"), 2));
  const scan = Buffer.concat([
    segment(0, 48, Buffer.concat([place, Buffer.from([0, 0, 0])])),
    segment(1, 38, Buffer.concat([place, Buffer.from([0, 1, ...rows])])),
  ]);
  const format = "/Width 32 /Height 32 /ColorSpace /DeviceGray /BitsPerComponent 1 /Filter /JBIG2Decode";
  return createPdf(
    "595 0 0 842 0 0 cm /Scan Do",
    "/XObject << /Scan 5 0 R >>",
    createPdfStream(`/Type /XObject /Subtype /Image ${format}`, scan),
  );
}
