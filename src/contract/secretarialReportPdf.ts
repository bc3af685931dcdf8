import {
  boolean,
  type Infer,
  listOf,
  literal,
  number,
  object,
  oneOf,
  pair,
  taggedUnion,
  text,
  textMatching,
} from "./fields";
import { post } from "./operation";

/** Every text in a block, not only in tables. */
const cell = text({ max: 5000 });
/** A length in millimetres. An A4 page has 210 by 297. */
const mm = number({ min: 0, max: 300 });
/** Measured from the left and top edges of the page. In a footer, `y` is measured from the bottom edge. */
const imageBoxSchema = object({ x: mm, y: mm, w: mm, h: mm });
const letterheadImage = textMatching(
  /^data:image\/(png|jpeg);base64,[A-Za-z0-9+/=]+$/,
  "Letterhead images must be PNG or JPEG.",
  { max: 850_000 },
);

const letterheadBlockSchema = object({
  kind: literal("letterhead"),
  name: cell,
  /** The company's former name. */
  former: cell.optional(),
  /** The address, the CIN and similar details. With the layout "footer", they are at the bottom of the page. */
  lines: listOf(cell, { max: 10 }),
  layout: oneOf(["center", "left", "footer"]).optional(),
  /** An image replaces the text. Without a box, it is as wide as the page. */
  headerImage: letterheadImage.optional(),
  footerImage: letterheadImage.optional(),
  headerBox: imageBoxSchema.optional(),
  footerBox: imageBoxSchema.optional(),
});

const paragraphBlockSchema = object({
  kind: literal("para"),
  /** The parts of the text, each of which can be bold, italic or underlined. */
  runs: listOf(
    object({ t: cell, b: boolean().optional(), i: boolean().optional(), u: boolean().optional() }),
    { max: 500 },
  ),
  align: oneOf(["left", "center", "justify"]).optional(),
  /** Whether there is a line below the paragraph. */
  border: boolean().optional(),
  bullet: boolean().optional(),
});

const tableColumnSchema = object({
  /** The text in the header row. */
  h: cell,
  /** Whether the column has numbers, which are aligned to the right. */
  num: boolean().optional(),
  center: boolean().optional(),
  /** The column's width, in percent of the table. */
  w: number({ min: 0, max: 100 }).optional(),
});
const tableBlockSchema = object({
  kind: literal("table"),
  columns: listOf(tableColumnSchema, { min: 1, max: 40 }),
  rows: listOf(listOf(cell), { max: 5000 }),
  /** The row with the totals. */
  foot: listOf(cell).optional(),
  /** The text that is shown if there are no rows. */
  empty: cell.optional(),
});

export const reportBlockSchema = taggedUnion(
  "kind",
  object({ kind: literal("heading"), text: cell }),
  object({ kind: literal("text"), text: cell, align: oneOf(["left", "center"]).optional() }),
  // Pairs of a label and its value.
  object({ kind: literal("kv"), rows: listOf(pair(cell, cell), { max: 500 }) }),
  letterheadBlockSchema,
  paragraphBlockSchema,
  tableBlockSchema,
);
export type ReportBlock = Infer<typeof reportBlockSchema>;

export const renderSecretarialReportInputSchema = object({
  /** Absent for documents, because their heading is one of the blocks. */
  title: text({ max: 500 }).optional(),
  /** A "document" has a serif font, like printed resolutions. */
  style: oneOf(["report", "document"]).optional(),
  subtitle: text({ max: 1000 }).optional(),
  landscape: boolean().optional(),
  blocks: listOf(reportBlockSchema, { max: 2000 }),
});
export const renderSecretarialReportOutputSchema = object({ base64Data: text() });

export const secretarialReportPdfOperations = {
  "secretarial.reportPdf": post(
    "/v1/secretarial/report-pdf",
    renderSecretarialReportInputSchema,
    renderSecretarialReportOutputSchema,
  ),
};
