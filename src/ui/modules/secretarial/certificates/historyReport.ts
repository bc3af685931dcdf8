import type { Input } from "@/contract/registry";
import type { ReportBlock } from "@/contract/secretarialReportPdf";
import type { RulesContext } from "@/rules/secretarial/book/model";
import { inr } from "@/rules/secretarial/book/values";
import { printable } from "@/rules/secretarial/documents/pdfRequest";
import type { Line } from "@/rules/secretarial/shares/certificateEvents";
import {
  CERT_REPORT_COLS,
  type CertReport,
  type CertReportRow,
  type CertReportSection,
  certReport,
  certReportCells,
} from "@/rules/secretarial/shares/certificateReport";

/** What one sheet of a spreadsheet holds, and what the server prints at once. */
const MOST_ROWS = 1_048_576;
const MOST_BLOCKS = 2000;
const MOST_TABLE_ROWS = 5000;
const MOST_LINES = 500;

const titleOf = ({ company }: CertReport) => `Share certificates report — ${company}`;
const subtitleOf = ({ cin, generated }: CertReport) =>
  [cin && `CIN ${cin}`, `Generated on ${generated}`].filter(Boolean).join(" · ");

const countOf = (section: CertReportSection) =>
  section.type === "event" ? section.lines.length : Math.max(section.rows.length, 1);

const filled = (cells: readonly string[]) => CERT_REPORT_COLS.map((_, index) => cells[index] ?? "");

/** The history of the certificates on one sheet, with a title above it. Each section is a step of its own. */
export function* toSheet(ctx: RulesContext): Generator<undefined, { table: string[][]; title: string }> {
  const report = yield* certReport(ctx);
  const { sections } = report;
  // The title, the headings, and above each section an empty row and its title.
  const count = sections.reduce((sum, section) => sum + countOf(section) + 2, 2);
  if (count > MOST_ROWS) {
    throw new Error(
      `The report lists all certificates after each event: that makes ${inr(count)} rows, and a spreadsheet holds ${inr(MOST_ROWS)}. "Export CSV" has each certificate once.`,
    );
  }
  const table = [CERT_REPORT_COLS];
  // After most events a certificate stands there as it was: its cells are made once.
  const known = new Map<CertReportRow, string[]>();
  for (const section of sections) {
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
function lineBlocks(lines: readonly Line[]): ReportBlock[] {
  const rows = lines.flatMap(([label, text]) =>
    printable(text).map((piece, index): Line => [index ? "" : label, piece]),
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
  if (sections.length * 2 > MOST_BLOCKS || sections.some((section) => countOf(section) > MOST_TABLE_ROWS)) {
    throw new Error(
      `The report lists all certificates after each event: with ${inr(sections.length)} sections that is more than a PDF file takes. "Export CSV" has each certificate once.`,
    );
  }
  const blocks: ReportBlock[] = [];
  for (const section of sections) {
    yield;
    blocks.push({ kind: "heading", text: section.title }, ...toBlocks(section));
  }
  return { title: titleOf(report), subtitle: subtitleOf(report), landscape: true, blocks };
}
