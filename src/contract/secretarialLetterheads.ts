import { LETTERHEAD_LAYOUTS } from "./constants/secretarialLetterheads";
import { boolean, type Infer, listOf, number, object, oneOf, text, withFallback } from "./fields";

// Letterheads are part of a company's data. Imported backups can contain anything there, so invalid values are
// replaced.

const optionalText = withFallback(text().optional(), undefined);
const trueByDefault = withFallback(boolean(), true);
const imageBoxSchema = object({ x: number(), y: number(), w: number(), h: number() });
/**
 * In millimetres on an A4 page in portrait format, from the left and top edges. In a footer, `y` is measured from the
 * bottom edge.
 */
export type ImageBox = Infer<typeof imageBoxSchema>;
const optionalImageBox = withFallback(imageBoxSchema.optional(), undefined);

const savedLetterheadSchema = object({
  id: text({ min: 1 }),
  name: withFallback(text(), ""),
  layout: withFallback(oneOf(LETTERHEAD_LAYOUTS), "center"),
  /** These texts replace the ones from the company's registers. */
  nameLine: optionalText,
  addressLabel: optionalText,
  address: optionalText,
  email: optionalText,
  mobile: optionalText,
  website: optionalText,
  showFormer: trueByDefault,
  showCin: trueByDefault,
  showEmail: trueByDefault,
  showMobile: trueByDefault,
  showWebsite: trueByDefault,
  /** The images are data URLs. */
  headerImage: optionalText,
  /** Older letterheads have their header image here. */
  logo: optionalText,
  footerImage: optionalText,
  headerBox: optionalImageBox,
  footerBox: optionalImageBox,
});
export type SavedLetterhead = Infer<typeof savedLetterheadSchema>;

/** A letterhead without a valid id becomes undefined. */
export const savedLetterheadsSchema = withFallback(
  listOf(withFallback(savedLetterheadSchema.optional(), undefined)),
  [],
);
