import type { SecretarialListKey } from "@/contract/constants/settings";
import type { RegisterEntry, RulesContext } from "./model";
import { str } from "./textAndNumbers";

/** The 28 states, then the 8 union territories. */
const IN_STATES = [
  "Andhra Pradesh",
  "Arunachal Pradesh",
  "Assam",
  "Bihar",
  "Chhattisgarh",
  "Goa",
  "Gujarat",
  "Haryana",
  "Himachal Pradesh",
  "Jharkhand",
  "Karnataka",
  "Kerala",
  "Madhya Pradesh",
  "Maharashtra",
  "Manipur",
  "Meghalaya",
  "Mizoram",
  "Nagaland",
  "Odisha",
  "Punjab",
  "Rajasthan",
  "Sikkim",
  "Tamil Nadu",
  "Telangana",
  "Tripura",
  "Uttar Pradesh",
  "Uttarakhand",
  "West Bengal",
  "Andaman and Nicobar Islands",
  "Chandigarh",
  "Dadra and Nagar Haveli and Daman and Diu",
  "Delhi",
  "Jammu and Kashmir",
  "Ladakh",
  "Lakshadweep",
  "Puducherry",
];

export interface MasterListDef {
  label: string;
  /** Whether firms can only add values, because deadlines and checks depend on the built-in ones. */
  locked: boolean;
  defaults: readonly string[];
}
const editable = (label: string, ...defaults: string[]): MasterListDef => ({
  label,
  locked: false,
  defaults,
});
const locked = (label: string, ...defaults: string[]): MasterListDef => ({ label, locked: true, defaults });

/** The options of the registers' selects, in the order in which the firm's settings show the lists. */
export const SECRETARIAL_MASTER_LISTS = {
  states: editable("States", ...IN_STATES),
  salutations: editable("Director title", "Mr.", "Ms.", "Mrs.", "Dr."),
  director_categories: editable("Director category", "Promoter", "Professional", "Independent"),
  executive_statuses: editable("Executive status", "Executive", "Non-executive", "Chairman"),
  charge_natures: editable("Nature of charge", "Hypothecation", "Mortgage", "Pledge", "Lien", "Other"),
  sbo_particulars: editable("SBO particulars", "Creation of ownership", "Change in ownership"),
  annual_return_forms: editable("Annual return form", "MGT-7A", "MGT-7"),
  allot_types: locked(
    "Type of allotment",
    "Rights",
    "Private Placement",
    "Preferential",
    "Conversion of Loan",
    "Bonus",
    "ESOP",
    "Subscribers to MoA",
  ),
  transfer_types: locked("Type of transfer", "Sale", "Gift", "Transmission"),
  security_types: locked("Type of securities", "Equity Shares", "Preference Shares", "Debentures"),
  shareholder_types: locked(
    "Type of shareholder",
    "Individual",
    "Joint Holder",
    "Company",
    "LLP",
    "Partnership Firm",
    "HUF",
    "Trust",
    "Government",
    "Others",
  ),
  director_events: locked(
    "Director / KMP events",
    "At the time of incorporation",
    "Appointment",
    "Regularisation of additional director",
    "Re-appointment",
    "Change in designation",
    "Change in category / executive status",
    "Change in particulars (name, address, DIN / PAN)",
    "Resignation",
    "Removal",
    "Death",
    "Disqualification (Section 164)",
    "Vacation of office (Section 167)",
    "Retirement / end of term",
    "Cessation (other)",
  ),
  designations: locked(
    "Director / KMP designation",
    "Director",
    "Additional Director",
    "Nominee Director",
    "Managing Director",
    "Whole-time Director",
    "Company Secretary",
    "CFO",
    "CEO",
  ),
  meeting_types: locked(
    "Type of meeting",
    "Board Meeting",
    "AGM",
    "EGM",
    "Committee Meeting",
    "Resolution by Circulation",
  ),
  cert_events: locked(
    "Certificate events",
    "Split",
    "Consolidation",
    "Replacement (lost / mutilated / defaced)",
    "Renewal",
    "Issued on transfer",
    "Other",
  ),
  amend_types: locked(
    "Nature of MoA amendment",
    "Change in authorised capital",
    "Change of name",
    "Change in objects",
    "Shifting of registered office to another state",
    "Other",
  ),
  ro_scopes: locked(
    "Nature of shift of registered office",
    "Within same city / local limits",
    "Different city, same ROC",
    "Different ROC, same state",
    "Different state",
  ),
  charge_events: locked("Charge event", "Creation", "Modification", "Satisfaction"),
  charge_kinds: locked("Type of charge", "Normal charge (CHG-1)", "Secured debentures (CHG-9)"),
  depositories: locked("Depository", "NSDL", "CDSL"),
} satisfies Record<SecretarialListKey extends `secretarial_${infer Id}` ? Id : never, MasterListDef>;
export type MasterListId = keyof typeof SECRETARIAL_MASTER_LISTS;

/**
 * Returns the key of the firm's setting for a list. The setting contains all values of the list, or only the firm's
 * additions if the list is `locked`.
 */
export const masterListKey = (id: MasterListId): SecretarialListKey => `secretarial_${id}`;

/** Returns the firm's values of a master list. */
export function listOptions(ctx: RulesContext | undefined, id: MasterListId): readonly string[] {
  const { locked, defaults } = SECRETARIAL_MASTER_LISTS[id];
  const stored = ctx?.lists?.[masterListKey(id)];
  if (!Array.isArray(stored)) return defaults;
  const own = stored.map(str).filter(Boolean);
  return locked ? [...new Set([...defaults, ...own])] : own;
}

/** Returns the options of a field (`o`) from a master list. `adjust` adds or removes values for this field. */
export const ml =
  (id: MasterListId, adjust = (values: readonly string[]) => values) =>
  (_entry: RegisterEntry, ctx: RulesContext): readonly string[] =>
    adjust(listOptions(ctx, id));
