import { LETTERHEAD_LAYOUTS } from "./choices/secretarialLetterheads";
import { asFarAsFits, boolean, listOf, number, object, oneOf, type Read, text } from "./fields";

// Letterheads stand in a company's data. A backup brings anything there, and what doesn't fit counts as empty.

const line = asFarAsFits(text().optional(), undefined);
const isShown = asFarAsFits(boolean(), true);
const box = object({ x: number(), y: number(), w: number(), h: number() });
/** Millimetres on an upright A4 page, from the left and top edges; a footer's `y` from the bottom edge. */
export type ImageBox = Read<typeof box>;
const place = asFarAsFits(box.optional(), undefined);

const savedLetterheadSchema = object({
  id: text({ min: 1 }),
  name: asFarAsFits(text(), ""),
  layout: asFarAsFits(oneOf(LETTERHEAD_LAYOUTS), "center"),
  /** Lines that take the place of what the registers say. */
  nameLine: line,
  addressLabel: line,
  address: line,
  email: line,
  mobile: line,
  website: line,
  showFormer: isShown,
  showCin: isShown,
  showEmail: isShown,
  showMobile: isShown,
  showWebsite: isShown,
  /** Pictures as data URLs. */
  headerImage: line,
  /** The header's picture in older letterheads. */
  logo: line,
  footerImage: line,
  headerBox: place,
  footerBox: place,
});
export type SavedLetterhead = Read<typeof savedLetterheadSchema>;

/** One that can't be told from the others by its id is left out. */
export const savedLetterheadsSchema = asFarAsFits(
  listOf(asFarAsFits(savedLetterheadSchema.optional(), undefined)),
  [],
);
