import type { Input } from "@/contract/registry";
import type { ReportBlock } from "@/contract/secretarialReportPdf";
import type { RulesContext } from "@/rules/secretarial/common/model";
import { inr } from "@/rules/secretarial/common/textAndNumbers";
import { MAX_TABLE_ROWS, splitLongText } from "@/rules/secretarial/documents/pdfRequest";
import type { ReportLine } from "@/rules/secretarial/shares/certificateHistory";
import {
  CERT_REPORT_COLS,
  type CertReport,
  type CertReportRow,
  type CertReportSection,
  certReport,
  certReportCells,
} from "@/rules/secretarial/shares/certificateReport";

/** Longer reports would take minutes to create, and could use up the memory. */
const MAX_SHEET_ROWS = 200_000;
const MAX_PDF_ROWS = 20_000;
/** The server's limits for a PDF file: its number of blocks, and the lines in each. */
const MAX_PDF_BLOCKS = 2000;
const MAX_BLOCK_LINES = 500;

const reportTitle = ({ company }: CertReport) => `Share certificates report — ${company}`;
const reportSubtitle = ({ cin, generated }: CertReport) =>
  [cin && `CIN ${cin}`, `Generated on ${generated}`].filter(Boolean).join(" · ");

const countSectionRows = (section: CertReportSection) =>
  section.type === "event" ? section.lines.length : Math.max(section.rows.length, 1);

/** Includes the row of headings, and the empty row and the title above each section. */
const countSheetRows = ({ sections }: CertReport) =>
  sections.reduce((sum, section) => sum + countSectionRows(section) + 2, 1);

const createTooLongError = (report: CertReport, fileType: string) =>
  new Error(
    `The report would have ${inr(countSheetRows(report))} rows, which is too long for ${fileType}. Use "Export CSV" instead, which lists each certificate only once.`,
  );

/** Returns a row with a cell for each column. Missing cells are empty. */
const fillRow = (cells: readonly string[]) => CERT_REPORT_COLS.map((_, index) => cells[index] ?? "");

/**
 * Creates the report for a spreadsheet. The generator pauses before each section, so that the window stays responsive.
 */
export function* createReportSheet(
  ctx: RulesContext,
): Generator<undefined, { table: string[][]; title: string }> {
  const report = yield* certReport(ctx);
  if (countSheetRows(report) > MAX_SHEET_ROWS) throw createTooLongError(report, "a spreadsheet");
  const table = [CERT_REPORT_COLS];
  // Certificates that an event doesn't affect keep their row in the next list, so its cells are created only once.
  const cellsByRow = new Map<CertReportRow, string[]>();
  for (const section of report.sections) {
    yield;
    table.push(fillRow([]), fillRow([section.title]));
    if (section.type === "event") table.push(...section.lines.map(fillRow));
    else if (!section.rows.length) table.push(fillRow([section.empty]));
    else {
      for (const row of section.rows) {
        const cells = cellsByRow.get(row) ?? certReportCells(row);
        cellsByRow.set(row, cells);
        table.push(cells);
      }
    }
  }
  return { title: `${reportTitle(report)} (${reportSubtitle(report)})`, table };
}

/** Creates the blocks for the lines about an event. There can be more lines than the server allows in one block. */
function groupLinesIntoBlocks(lines: readonly ReportLine[]): ReportBlock[] {
  const rows = lines.flatMap(([label, text]) =>
    splitLongText(text).map((piece, index): ReportLine => [index ? "" : label, piece]),
  );
  return Array.from({ length: Math.ceil(rows.length / MAX_BLOCK_LINES) }, (_, index) => ({
    kind: "kv",
    rows: rows.slice(index * MAX_BLOCK_LINES, (index + 1) * MAX_BLOCK_LINES),
  }));
}

const createSectionBlocks = (section: CertReportSection): ReportBlock[] =>
  section.type === "event"
    ? groupLinesIntoBlocks(section.lines)
    : [
        {
          kind: "table",
          columns: CERT_REPORT_COLS.map((h) => ({ h, num: h === "Shares" })),
          rows: section.rows.map(certReportCells),
          empty: section.empty,
        },
      ];

/** Creates the same report as input for the server, which creates the PDF file. */
export function* createReportPdfInput(
  ctx: RulesContext,
): Generator<undefined, Input<"secretarial.reportPdf">> {
  const report = yield* certReport(ctx);
  const { sections } = report;
  if (
    countSheetRows(report) > MAX_PDF_ROWS ||
    sections.length * 2 > MAX_PDF_BLOCKS ||
    sections.some((section) => countSectionRows(section) > MAX_TABLE_ROWS)
  ) {
    throw createTooLongError(report, "a PDF file");
  }
  const blocks: ReportBlock[] = [];
  for (const section of sections) {
    yield;
    blocks.push({ kind: "heading", text: section.title }, ...createSectionBlocks(section));
  }
  return { title: reportTitle(report), subtitle: reportSubtitle(report), landscape: true, blocks };
}
