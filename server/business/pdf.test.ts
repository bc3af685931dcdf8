import { deflateSync } from "node:zlib";
import { getDocument } from "pdfjs-dist/legacy/build/pdf.mjs";
import { expect, test, vi } from "vitest";
import { drawPdf, type PdfContent, type PdfDocument } from "./pdf";

const draw = (document: PdfDocument) => drawPdf(document, { queue: "invoices", requesterId: "firm" });

const SCRIPTS = ["বই।", "ਘਰ", "ઘર", "ଘର", "வா", "ఇల", "ಮನ", "വര", "≥"];
const table = (cells: PdfContent[]) => ({ table: { body: cells.map((cell) => [cell]) } });

test.each<[what: string, font: string, PdfContent, text: string, ...faces: string[]]>([
  ["text in English uses a single font", "Sans", "₹1,000 – ½ №", "₹1,000 – ½ №", "Sans-Regular"],
  [
    "each script has its own font",
    "Sans",
    [table(SCRIPTS.slice(0, 5)), { ul: SCRIPTS.slice(5) }],
    SCRIPTS.join(""),
    "SansBengali-Regular",
    "SansGujarati-Regular",
    "SansGurmukhi-Regular",
    "SansKannada-Regular",
    "SansMalayalam-Regular",
    "SansMath-Regular",
    "SansOriya-Regular",
    "SansTamil-Regular",
    "SansTelugu-Regular",
  ],
  [
    "a text within another one has the styles of both",
    "Serif",
    { text: ["Rao ", { text: ["& ", { text: "Das घर வா", italics: true }], bold: true }] },
    "Rao & Das घर வா",
    "Sans-SemiBoldItalic",
    "SansTamil-SemiBold",
    "Serif-Regular",
    "Serif-SemiBold",
    "Serif-SemiBoldItalic",
  ],
  ["characters that no font contains are replaced", "Serif", "张伟 ＡＢ😀\tC", "?? AB C", "Serif-Regular"],
  [
    "long words are broken between letters, not within one",
    "Sans",
    { text: "कक्षक्षक्षक abcde", maxWordLength: 2 },
    "कक्ष क्ष क्ष क ab cd e",
    "Sans-Regular",
  ],
])("%s", async (_, font, content, text, ...faces) => {
  const bytes = await draw({ content, defaultStyle: { font } });
  const drawn = bytes.toString("latin1").matchAll(/\/FontName \/\w+\+Noto(\S+)/g);
  expect([...drawn].map(([, face]) => face).sort()).toEqual(faces);
  const page = await (await getDocument({ data: new Uint8Array(bytes) }).promise).getPage(1);
  const { items } = await page.getTextContent();
  expect(items.map((item) => ("str" in item ? item.str : "")).join("")).toBe(text);
});

test("lines only stretch and break at spaces, and a word that fits on the next line isn't split", async () => {
  const website = "https://www.example.test/annual-reports";
  const text = `Section 180(1)(c) and/or re-enactment ${website} Twenty-five loan-cum-hypothecation agreements`;
  const bytes = await draw({
    pageSize: { width: 360, height: 400 },
    pageMargins: 40,
    content: [{ text, alignment: "justify" }],
  });
  const page = await (await getDocument({ data: new Uint8Array(bytes) }).promise).getPage(1);
  const { items } = await page.getTextContent();
  const lines = items.map((item) => ("str" in item ? item.str + (item.hasEOL ? "\n" : "") : "")).join("");
  expect(lines.split("\n")).toEqual([
    "Section 180(1)(c) and/or re-enactment",
    website,
    "Twenty-five loan-cum-hypothecation agreements",
  ]);
});

test("an image that needs hundreds of megabytes when it is decompressed is refused", async () => {
  const part = (name: string, data: Buffer) => {
    const length = Buffer.alloc(4);
    length.writeUInt32BE(data.length);
    return [length, Buffer.from(name), data, Buffer.alloc(4)];
  };
  const png = Buffer.concat([
    Buffer.from("89504e470d0a1a0a", "hex"),
    ...part("IHDR", Buffer.from("00000001000000010806000000", "hex")),
    ...part("IDAT", deflateSync(Buffer.alloc(111_000_000), { level: 1 })),
    ...part("IEND", Buffer.alloc(0)),
  ]);
  const image = `data:image/png;base64,${png.toString("base64")}`;
  await expect(draw({ content: [{ image }] })).rejects.toThrow("larger than");
});

test("long reports are cancelled after a minute, and don't delay invoices or another firm's reports", async () => {
  const minute = new AbortController();
  vi.spyOn(AbortSignal, "timeout").mockReturnValue(minute.signal);
  const long = { content: Array(100_000).fill("A line") };
  const reports = Promise.allSettled(
    [long, long, long].map((report) => drawPdf(report, { queue: "reports", requesterId: "a" })),
  );
  await drawPdf({ content: "Short" }, { queue: "invoices", requesterId: "a" });
  await drawPdf({ content: "Short" }, { queue: "reports", requesterId: "b" });
  minute.abort();
  const ended = {
    status: "rejected",
    reason: { message: expect.stringContaining("too long for one PDF file") },
  };
  expect(await reports).toMatchObject([ended, ended, ended]);
});
