import { getDocument } from "pdfjs-dist/legacy/build/pdf.mjs";
import { expect, test } from "vitest";
import type { Input } from "@/contract/registry";
import type { ReportBlock } from "@/contract/secretarialReportPdf";
import { drawSecretarialPdf } from "./secretarialPdf";

/** The texts of each page, with their distance from the top in points. */
async function readPages(report: Input<"secretarial.reportPdf">) {
  const pdf = await getDocument({ data: new Uint8Array(await drawSecretarialPdf("firm", report)) }).promise;
  const numbers = Array.from({ length: pdf.numPages }, (_, index) => index + 1);
  return Promise.all(
    numbers.map(async (number) => {
      const page = await pdf.getPage(number);
      const { items } = await page.getTextContent();
      const [, , , height] = page.view;
      return items
        .flatMap((item) =>
          "str" in item && item.str.trim() ? [{ text: item.str, top: height - item.transform[5] }] : [],
        )
        .sort((one, other) => one.top - other.top);
    }),
  );
}
const pageText = (page: { text: string }[]) => page.map(({ text }) => text).join(" ");

const letterhead = {
  kind: "letterhead" as const,
  name: "Aarohan Textiles Private Limited",
  former: "Aarohan Mills",
  lines: [
    `Regd Office: ${"Plot 14, Udhna Road, ".repeat(8)}Surat`,
    "CIN: U17110GJ2011PTC064812",
    "Email: a@b.example",
  ],
};
const PNG = `data:image/png;base64,${Buffer.from("89504e470d0a1a0a0000000d4948445200000001000000010802000000907753de0000000c4944415408d763f8ffff3f0005fe02fea73581e40000000049454e44ae426082", "hex").toString("base64")}`;

test("each page has the complete letterhead, with the text below it", async () => {
  const runs = [{ t: "RESOLVED THAT ", b: true }, { t: "the bank be authorised. ".repeat(40) }];
  const blocks = [letterhead, ...Array.from({ length: 15 }, () => ({ kind: "para" as const, runs }))];
  const pages = await readPages({ style: "document", blocks });
  expect(pages.length).toBeGreaterThan(1);
  for (const page of pages) {
    expect(pageText(page)).toMatch(
      /^AAROHAN TEXTILES PRIVATE LIMITED \(Formerly known as Aarohan Mills\) Regd Office.* CIN: U17110GJ2011PTC064812 Email: a@b.example /,
    );
    const end = page.findIndex(({ text }) => text.startsWith("Email"));
    expect(page[end + 1].top).toBeGreaterThan(page[end].top + 15);
  }
  const [pageWithFooter] = await readPages({
    style: "document",
    blocks: [{ ...letterhead, layout: "footer" }],
  });
  expect(pageWithFooter.at(-1)).toMatchObject({
    text: "Email: a@b.example",
    top: expect.toSatisfy((top) => top > 780),
  });
});

test("a table's widths can exceed 100 percent, its rows can have missing cells, and its header is on each page", async () => {
  const columns = ["Name", "Held", "Share"].map((h) => ({ h, w: 60 }));
  const rows = Array.from({ length: 90 }, (_, index) => [`Holder ${index}`]);
  const pages = await readPages({ title: "Holders", blocks: [{ kind: "table", columns, rows }] });
  expect(pages.length).toBeGreaterThan(1);
  for (const page of pages) expect(pageText(page)).toContain("Name Held Share Holder");
  const [empty] = await readPages({ blocks: [{ kind: "table", columns, rows: [], empty: "None." }] });
  expect(pageText(empty)).toBe("Name Held Share None.");
  const nothing = { kind: "kv" as const, rows: [] };
  const [pageWithHeading] = await readPages({
    blocks: [nothing, { kind: "heading", text: "Facts" }, nothing],
  });
  expect(pageText(pageWithHeading)).toBe("Facts");
});

test("no page ends with a heading, and no row is split between two pages", async () => {
  const sections = Array.from({ length: 60 }, (_, index) => [
    { kind: "heading" as const, text: `Event ${index}` },
    {
      kind: "kv" as const,
      rows: [
        ["Date", `of ${index}`] as [string, string],
        ["Event", `Split${"\ninto".repeat(index % 5)}\ntwo`] as [string, string],
      ],
    },
  ]);
  const report = (await readPages({ blocks: sections.flat() })).map(pageText);
  expect(report.length).toBeGreaterThan(3);
  for (const page of report)
    expect(page).toMatch(/^Event \d+ (Date of \d+|Event Split) .*( two| of \d+) +· +Page/);
});

const paragraphBlock = (t: string, align?: "center") => ({
  kind: "para" as const,
  runs: t ? [{ t }] : [],
  align,
});
const holdersTable = (length: number) => ({
  kind: "table" as const,
  columns: [{ h: "Name" }, { h: "Held" }],
  rows: Array.from({ length }, () => ["Asha", "25,00,00,000"]),
});
test.each<[what: string, before: ReportBlock[], lastPage: RegExp]>([
  [
    "two lines of a long paragraph",
    [paragraphBlock("RESOLVED ".repeat(450))],
    /^(RESOLVED ?){9,18} For Name Date$/,
  ],
  [
    "the last rows of a table, with its header",
    [holdersTable(40)],
    /^Name Held( Asha 25,00,00,000){3} For Name Date$/,
  ],
  [
    "a short table with its heading",
    [
      ...Array.from({ length: 45 }, () => paragraphBlock("RESOLVED")),
      paragraphBlock("Capital"),
      holdersTable(2),
    ],
    /^Capital Name Held( Asha 25,00,00,000){2} For Name Date$/,
  ],
])("a signature that needs a new page takes along %s", async (_, before, lastPage) => {
  const signature = ["For", "", "", "Name", "Date"].map((t) => paragraphBlock(t, "center"));
  const pages = await readPages({ style: "document", blocks: [...before, paragraphBlock(""), ...signature] });
  expect(pages.slice(1).map(pageText)).toEqual([expect.stringMatching(lastPage)]);
});

test.each([
  ["a letterhead that leaves no room", PNG, { x: 0, y: 99, w: 210, h: 99 }, "leaves no room for the text"],
  ["an invalid image", "data:image/png;base64,AAAA", undefined, "can't be printed"],
])("%s is refused with a reason", async (_, headerImage, headerBox, sentence) => {
  const blocks = [{ ...letterhead, headerImage, headerBox }];
  await expect(drawSecretarialPdf("firm", { style: "document", landscape: true, blocks })).rejects.toThrow(
    sentence,
  );
});
