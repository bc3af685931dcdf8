import {
  boolean,
  fixed,
  listOf,
  matching,
  number,
  object,
  oneOf,
  pair,
  type Read,
  tagged,
  text,
} from "./fields";
import { post } from "./operation";

const cell = text({ max: 5000 });
/** Millimetres on the page; an A4 page has 210 by 297. */
const mm = number({ min: 0, max: 300 });
/** From the left and top edges; a footer's `y` from the bottom edge. */
const imageBoxSchema = object({ x: mm, y: mm, w: mm, h: mm });
const letterheadImage = matching(
  /^data:image\/(png|jpeg);base64,[A-Za-z0-9+/=]+$/,
  "Letterhead images must be PNG or JPEG.",
  { max: 850_000 },
);

const letterheadBlockSchema = object({
  kind: fixed("letterhead"),
  name: cell,
  /** The company's former name. */
  former: cell.optional(),
  /** Address, CIN and the like. With the layout "footer" they go to the page's foot. */
  lines: listOf(cell, { max: 10 }),
  layout: oneOf(["center", "left", "footer"]).optional(),
  /** A picture takes the place of the text: at its box, or as wide as the page. */
  headerImage: letterheadImage.optional(),
  footerImage: letterheadImage.optional(),
  headerBox: imageBoxSchema.optional(),
  footerBox: imageBoxSchema.optional(),
});

const paragraphBlockSchema = object({
  kind: fixed("para"),
  /** Text in pieces: bold, italic, underlined. */
  runs: listOf(
    object({ t: cell, b: boolean().optional(), i: boolean().optional(), u: boolean().optional() }),
    { max: 500 },
  ),
  align: oneOf(["left", "center", "justify"]).optional(),
  /** A rule under the paragraph. */
  border: boolean().optional(),
  bullet: boolean().optional(),
});

const tableColumnSchema = object({
  /** The header. */
  h: cell,
  /** Numbers, set to the right. */
  num: boolean().optional(),
  center: boolean().optional(),
  /** The share of the table's width, in per cent. */
  w: number({ min: 0, max: 100 }).optional(),
});
const tableBlockSchema = object({
  kind: fixed("table"),
  columns: listOf(tableColumnSchema, { min: 1, max: 40 }),
  rows: listOf(listOf(cell), { max: 5000 }),
  /** The row of totals. */
  foot: listOf(cell).optional(),
  /** What stands there when no rows do. */
  empty: cell.optional(),
});

export const reportBlockSchema = tagged(
  "kind",
  object({ kind: fixed("heading"), text: cell }),
  object({ kind: fixed("text"), text: cell, align: oneOf(["left", "center"]).optional() }),
  // Labels with their values.
  object({ kind: fixed("kv"), rows: listOf(pair(cell, cell), { max: 500 }) }),
  letterheadBlockSchema,
  paragraphBlockSchema,
  tableBlockSchema,
);
export type ReportBlock = Read<typeof reportBlockSchema>;

export const renderSecretarialReportInputSchema = object({
  /** Documents have none: their heading is among the blocks. */
  title: text({ max: 500 }).optional(),
  /** A "document" is set in a serif face, the way resolutions are printed. */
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
