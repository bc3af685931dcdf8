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

/** More would take minutes, and all memory. */
const MOST_SHEET_ROWS = 200_000;
const MOST_PRINTED_ROWS = 20_000;
/** What the server prints at once. */
const MOST_BLOCKS = 2000;
const MOST_LINES = 500;

const titleOf = ({ company }: CertReport) => `Share certificates report — ${company}`;
const subtitleOf = ({ cin, generated }: CertReport) =>
  [cin && `CIN ${cin}`, `Generated on ${generated}`].filter(Boolean).join(" · ");

const countOf = (section: CertReportSection) =>
  section.type === "event" ? section.lines.length : Math.max(section.rows.length, 1);

/** With the headings, and above each section an empty row and its title. */
const rowsIn = ({ sections }: CertReport) => sections.reduce((sum, section) => sum + countOf(section) + 2, 1);

const tooLong = (report: CertReport, file: string) =>
  new Error(
    `The report lists all certificates after each event: that makes ${inr(rowsIn(report))} rows, more than ${file} takes. "Export CSV" has each certificate once.`,
  );

const filled = (cells: readonly string[]) => CERT_REPORT_COLS.map((_, index) => cells[index] ?? "");

/** The history of the certificates on one sheet, with a title above it. Each section is a step of its own. */
export function* toSheet(ctx: RulesContext): Generator<undefined, { table: string[][]; title: string }> {
  const report = yield* certReport(ctx);
  if (rowsIn(report) > MOST_SHEET_ROWS) throw tooLong(report, "a spreadsheet");
  const table = [CERT_REPORT_COLS];
  // After most events a certificate stands there as it was: its cells are made once.
  const known = new Map<CertReportRow, string[]>();
  for (const section of report.sections) {
    yield;
    table.push(filled([]), filled([section.title]));
    if (section.type === "event") table.push(...section.lines.map(filled));
    else if (!section.rows.length) table.push(filled([section.empty]));
    else {
      for (const row of section.rows) {
        const cells = known.get(row) ?? certReportCells(row);
        known.set(row, cells);
        table.push(cells);
      }
    }
  }
  return { title: `${titleOf(report)} (${subtitleOf(report)})`, table };
}

/** The lines of an event. On one day hundreds may get certificates, and the server takes so many lines at once. */
function lineBlocks(lines: readonly ReportLine[]): ReportBlock[] {
  const rows = lines.flatMap(([label, text]) =>
    splitLongText(text).map((piece, index): ReportLine => [index ? "" : label, piece]),
  );
  return Array.from({ length: Math.ceil(rows.length / MOST_LINES) }, (_, index) => ({
    kind: "kv",
    rows: rows.slice(index * MOST_LINES, (index + 1) * MOST_LINES),
  }));
}

const toBlocks = (section: CertReportSection): ReportBlock[] =>
  section.type === "event"
    ? lineBlocks(section.lines)
    : [
        {
          kind: "table",
          columns: CERT_REPORT_COLS.map((h) => ({ h, num: h === "Shares" })),
          rows: section.rows.map(certReportCells),
          empty: section.empty,
        },
      ];

/** The same as the server prints it. */
export function* toPdfInput(ctx: RulesContext): Generator<undefined, Input<"secretarial.reportPdf">> {
  const report = yield* certReport(ctx);
  const { sections } = report;
  if (
    rowsIn(report) > MOST_PRINTED_ROWS ||
    sections.length * 2 > MOST_BLOCKS ||
    sections.some((section) => countOf(section) > MAX_TABLE_ROWS)
  ) {
    throw tooLong(report, "a PDF file");
  }
  const blocks: ReportBlock[] = [];
  for (const section of sections) {
    yield;
    blocks.push({ kind: "heading", text: section.title }, ...toBlocks(section));
  }
  return { title: titleOf(report), subtitle: subtitleOf(report), landscape: true, blocks };
}
