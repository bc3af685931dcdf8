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

/** The letterhead that the registers give, beside those that the firm has designed. */
export const STANDARD_LETTERHEAD = "standard";

/** A letterhead as it is printed on one day. */
export interface ResolvedLetterhead {
  on: string;
  /** Printed in capitals. */
  name: string;
  /** The name until a change that the letterhead still tells of, and the day of that change. */
  former: string;
  formerDate: string;
  address: string;
  cin: string;
  email: string;
  mobile: string;
  website: string;
  /** What stands under the name. */
  lines: readonly string[];
  /** What the registers don't know. */
  missing: readonly string[];
  layout?: LetterheadLayout;
  /** Pictures that take the place of the text: at their box, or as wide as the text. */
  headerImage?: string;
  footerImage?: string;
  headerBox?: ImageBox;
  footerBox?: ImageBox;
}

/** The lines under the name, of what there is. */
function linesOf(
  addressLabel: string,
  {
    address,
    cin,
    email,
    mobile,
    website,
  }: Record<"address" | "cin" | "email" | "mobile" | "website", string>,
): string[] {
  const named = (label: string, value: string) => value && `${label}: ${value}`;
  const contacts = [named("Email", email), named("Mobile", mobile), named("Website", website)];
  return [named(addressLabel, address), named("CIN", cin), contacts.filter(Boolean).join("   |   ")].filter(
    Boolean,
  );
}

/** The name before the first change that was still to come, while no name of the incorporation is recorded. */
function nameBefore(ctx: RulesContext, on: string): string {
  const later = ctx
    .all("moa")
    .filter(
      (entry) =>
        hasAmendType(entry, NAME_CHANGE) && isDate(entry.date) && entry.date > on && str(entry.oldName),
    );
  return str(sortByText(later, ({ date }) => str(date))[0]?.oldName);
}

/** The standard letterhead on a day, which is today unless told. */
export function letterheadData(ctx: RulesContext, asOf?: string): ResolvedLetterhead {
  const on = isDate(asOf) ? asOf : today();
  const { company } = ctx;
  const change = formerName(ctx, on);
  const address = oneLine(roAddressOn(ctx, on));
  const [cin, email, mobile, website] = [company.cin, company.email, company.mobile, company.website].map(
    str,
  );
  const needed = {
    "registered office address": address,
    CIN: cin,
    "email ID": email,
    "mobile number": mobile,
  };
  return {
    on,
    name: moaNow(ctx, on).name || nameBefore(ctx, on) || str(company.name),
    former: str(change?.oldName),
    formerDate: str(change?.date),
    address,
    cin,
    email,
    mobile,
    website,
    lines: linesOf("Regd Office", { address, cin, email, mobile, website }),
    missing: Object.entries(needed).flatMap(([item, value]) => (value ? [] : [item])),
  };
}

/** The company's name in headings and under signatures, whatever the letterhead calls it. */
export const lhName = (ctx: RulesContext, on?: string): string => upper(letterheadData(ctx, on).name);

/** Of a picture's file. */
export const MAX_LETTERHEAD_IMAGE_BYTES = 600_000;
/** What a letterhead's picture looks like as a text. */
export const LOGO_DATA_URL = /^data:image\/(png|jpeg);base64,[A-Za-z0-9+/=]+$/;
/** A picture that can be drawn, or nothing. */
const img = (value: string | undefined): string | undefined =>
  value !== undefined && LOGO_DATA_URL.test(value) ? value : undefined;

/** A letterhead on a day: one that the firm has designed, or the standard one. */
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
    lines: linesOf(addressLabel, {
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

/** The letterheads that the firm has designed for a company, and the one that its documents begin with. */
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
