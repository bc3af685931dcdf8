import type { LetterheadLayout } from "@/contract/constants/secretarialLetterheads";
import {
  type ImageBox,
  type SavedLetterhead,
  savedLetterheadsSchema,
} from "@/contract/secretarialLetterheads";
import { isDate, today } from "@/rules/secretarial/common/dates";
import type { RulesContext } from "@/rules/secretarial/common/model";
import { sortByText, str } from "@/rules/secretarial/common/textAndNumbers";
import { formerName, hasAmendType, moaNow, NAME_CHANGE } from "@/rules/secretarial/registers/moaPosition";
import { roAddressOn } from "@/rules/secretarial/registers/ro";
import { oneLine, upper } from "./blocks";
import { clampBox } from "./letterheadGeometry";

/** The id of the standard letterhead, which is created from the registers. All others were designed by the firm. */
export const STANDARD_LETTERHEAD = "standard";

/** The contents of a letterhead on a certain date. */
export interface ResolvedLetterhead {
  /** The date. */
  on: string;
  /** The company's name. Letterheads print it in capitals. */
  name: string;
  /** The company's former name, which letterheads must show for two years after the change. Otherwise empty. */
  former: string;
  /** The date on which the name changed. */
  formerDate: string;
  address: string;
  cin: string;
  email: string;
  mobile: string;
  website: string;
  /** The lines below the name. */
  lines: readonly string[];
  /** The details that aren't recorded, such as "email ID". */
  missing: readonly string[];
  layout?: LetterheadLayout;
  /** Images that replace the text. Without a box, an image is as wide as the document's text. */
  headerImage?: string;
  footerImage?: string;
  headerBox?: ImageBox;
  footerBox?: ImageBox;
}

/** Creates the lines below the name. Empty details are left out. */
function createLines(
  addressLabel: string,
  {
    address,
    cin,
    email,
    mobile,
    website,
  }: Record<"address" | "cin" | "email" | "mobile" | "website", string>,
): string[] {
  const withLabel = (label: string, value: string) => value && `${label}: ${value}`;
  const contacts = [withLabel("Email", email), withLabel("Mobile", mobile), withLabel("Website", website)];
  return [
    withLabel(addressLabel, address),
    withLabel("CIN", cin),
    contacts.filter(Boolean).join("   |   "),
  ].filter(Boolean);
}

/**
 * Finds the company's name on a date for which the memorandum register has none: the old name in the next change of
 * name. Returns an empty text if the name didn't change later.
 */
function findNameBefore(ctx: RulesContext, on: string): string {
  const laterChanges = ctx
    .all("moa")
    .filter(
      (entry) =>
        hasAmendType(entry, NAME_CHANGE) && isDate(entry.date) && entry.date > on && str(entry.oldName),
    );
  return str(sortByText(laterChanges, ({ date }) => str(date))[0]?.oldName);
}

/** Returns the standard letterhead, with the company's name and address on the date `asOf`. The default is today. */
export function letterheadData(ctx: RulesContext, asOf?: string): ResolvedLetterhead {
  const on = isDate(asOf) ? asOf : today();
  const { company } = ctx;
  const change = formerName(ctx, on);
  const address = oneLine(roAddressOn(ctx, on));
  const [cin, email, mobile, website] = [company.cin, company.email, company.mobile, company.website].map(
    str,
  );
  const requiredValues = {
    "registered office address": address,
    CIN: cin,
    "email ID": email,
    "mobile number": mobile,
  };
  return {
    on,
    name: moaNow(ctx, on).name || findNameBefore(ctx, on) || str(company.name),
    former: str(change?.oldName),
    formerDate: str(change?.date),
    address,
    cin,
    email,
    mobile,
    website,
    lines: createLines("Regd Office", { address, cin, email, mobile, website }),
    missing: Object.entries(requiredValues).flatMap(([item, value]) => (value ? [] : [item])),
  };
}

/** The company's name for headings and signatures, in capitals. A designed letterhead can show another name. */
export const lhName = (ctx: RulesContext, on?: string): string => upper(letterheadData(ctx, on).name);

export const MAX_LETTERHEAD_IMAGE_BYTES = 600_000;
/** The stored form of a letterhead's image. */
export const LOGO_DATA_URL = /^data:image\/(png|jpeg);base64,[A-Za-z0-9+/=]+$/;
/** Returns undefined if the value isn't a PNG or JPEG image. */
const img = (value: string | undefined): string | undefined =>
  value !== undefined && LOGO_DATA_URL.test(value) ? value : undefined;

/**
 * Returns a letterhead, with the company's name and address on the date `asOf`. `saved` is a letterhead that the user has
 * designed. Without it, the standard letterhead is returned.
 */
export function resolveLetterhead(
  ctx: RulesContext,
  asOf?: string,
  saved?: SavedLetterhead,
): ResolvedLetterhead {
  const standard = letterheadData(ctx, asOf);
  if (!saved) return standard;
  const ownAddress = oneLine(saved.address);
  const address = ownAddress || standard.address;
  const [email, mobile, website] = (["email", "mobile", "website"] as const).map(
    (item) => str(saved[item]) || standard[item],
  );
  const addressLabel = str(saved.addressLabel) || (ownAddress ? "Office" : "Regd Office");
  return {
    ...standard,
    name: str(saved.nameLine) || standard.name,
    former: saved.showFormer ? standard.former : "",
    address,
    email,
    mobile,
    website,
    lines: createLines(addressLabel, {
      address,
      cin: saved.showCin ? standard.cin : "",
      email: saved.showEmail ? email : "",
      mobile: saved.showMobile ? mobile : "",
      website: saved.showWebsite ? website : "",
    }),
    layout: saved.layout,
    headerImage: img(saved.headerImage ?? saved.logo),
    footerImage: img(saved.footerImage),
    headerBox: saved.headerBox && clampBox(saved.headerBox),
    footerBox: saved.footerBox && clampBox(saved.footerBox),
  };
}

/** Reads the letterheads that the firm has designed for a company, and the id of the default letterhead. */
export function savedLetterheads(data: Readonly<Record<string, unknown>>): {
  list: readonly SavedLetterhead[];
  defaultId: string;
} {
  const list = savedLetterheadsSchema
    .parse(data.letterheads)
    .filter((letterhead) => letterhead !== undefined);
  const defaultId = str(data.defaultLetterhead);
  return { list, defaultId: list.some(({ id }) => id === defaultId) ? defaultId : STANDARD_LETTERHEAD };
}
