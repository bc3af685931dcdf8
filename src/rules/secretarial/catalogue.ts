import type { SecretarialRegister } from "@/contract/constants/secretarialRecords";
import type { RegisterDef, RegisterEntry, RulesContext } from "./common/model";
import { joinNonEmpty } from "./common/textAndNumbers";
import { ALLOT } from "./registers/allot";
import { ANNUAL } from "./registers/annual";
import { AOA } from "./registers/aoa";
import { CERTEV } from "./registers/certev";
import { CHARGES } from "./registers/charges";
import { CLASSES } from "./registers/classes";
import { DEMAT } from "./registers/demat";
import { DIRECTORS } from "./registers/directors";
import { FS } from "./registers/fs";
import { MEETINGS } from "./registers/meetings";
import { MOA } from "./registers/moa";
import { OTHER } from "./registers/other";
import { RO } from "./registers/ro";
import { SBO } from "./registers/sbo";
import { TRANSFER } from "./registers/transfer";

/** All registers, in the order in which a company's deadlines and findings are collected. */
export const REGISTERS: Readonly<Record<SecretarialRegister, RegisterDef>> = {
  moa: MOA,
  allot: ALLOT,
  transfer: TRANSFER,
  classes: CLASSES,
  certev: CERTEV,
  demat: DEMAT,
  meetings: MEETINGS,
  fs: FS,
  annual: ANNUAL,
  ro: RO,
  directors: DIRECTORS,
  sbo: SBO,
  charges: CHARGES,
  other: OTHER,
  aoa: AOA,
};
export const REGISTER_KEYS = Object.keys(REGISTERS) as SecretarialRegister[];

/** Describes an entry in one line. */
export function describe(register: SecretarialRegister, entry: RegisterEntry, ctx: RulesContext): string {
  const def = REGISTERS[register];
  return def.describe ? def.describe(entry, ctx) : joinNonEmpty(entry.event, entry.reason);
}

export interface SecretarialTab {
  /** A register, a view of data from several registers, or a page for drafts of documents. */
  key: Exclude<SecretarialRegister, "certev"> | "captable" | "certs" | `draft:${string}`;
  group: string;
  title: string;
  /** The tab's name in the navigation. */
  short: string;
  /** Whether the tab only shows data that follows from other registers, and has no entries of its own. */
  derived?: boolean;
}

export const SECRETARIAL_TABS: readonly SecretarialTab[] = [
  { key: "moa", group: "Constitution", title: "Memorandum of Association", short: "MoA" },
  { key: "aoa", group: "Constitution", title: "Articles of Association", short: "AoA" },
  { key: "allot", group: "Share capital", title: "Allotment of Securities", short: "Allotments" },
  { key: "transfer", group: "Share capital", title: "Transfer of Securities", short: "Transfers" },
  { key: "captable", group: "Share capital", title: "Cap Table", short: "Cap table", derived: true },
  {
    key: "certs",
    group: "Share capital",
    title: "Share Certificates",
    short: "Share certificates",
    derived: true,
  },
  { key: "classes", group: "Share capital", title: "Classes of Securities", short: "Classes" },
  { key: "demat", group: "Share capital", title: "Demat and ISIN", short: "Demat & ISIN" },
  { key: "meetings", group: "Meetings", title: "Meetings", short: "Board & general meetings" },
  { key: "fs", group: "Annual compliance", title: "Financial Statements", short: "Financial statements" },
  { key: "annual", group: "Annual compliance", title: "Annual Filings", short: "Annual filings" },
  { key: "ro", group: "Statutory", title: "Registered Office", short: "Registered office" },
  { key: "directors", group: "Statutory", title: "Directors and KMP", short: "Directors & KMP" },
  { key: "sbo", group: "Statutory", title: "Significant Beneficial Owner", short: "SBO" },
  { key: "charges", group: "Statutory", title: "Register of Charges", short: "Charges" },
  { key: "other", group: "Statutory", title: "Other Filings", short: "Other filings" },
  { key: "draft:letterhead", group: "Drafts", title: "Letterhead", short: "Letterhead" },
  { key: "draft:resolutions", group: "Drafts", title: "Resolutions", short: "Resolutions" },
  { key: "draft:lists", group: "Drafts", title: "Lists of holders", short: "Lists of holders" },
];

/** Returns the tab that shows a register. Certificate events have no tab of their own. */
export const tabOf = (register: SecretarialRegister): SecretarialTab["key"] =>
  register === "certev" ? "certs" : register;

export const registerShort = (register: SecretarialRegister): string =>
  register === "certev"
    ? "Certificate events"
    : (SECRETARIAL_TABS.find(({ key }) => key === register)?.short ?? register);
