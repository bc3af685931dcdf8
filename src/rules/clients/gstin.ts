import type { GstinDetails } from "@/contract/gstin";

/** The states and territories by the number that a GSTIN begins with. */
const GST_STATES: Record<string, string> = {
  "01": "Jammu and Kashmir",
  "02": "Himachal Pradesh",
  "03": "Punjab",
  "04": "Chandigarh",
  "05": "Uttarakhand",
  "06": "Haryana",
  "07": "Delhi",
  "08": "Rajasthan",
  "09": "Uttar Pradesh",
  "10": "Bihar",
  "11": "Sikkim",
  "12": "Arunachal Pradesh",
  "13": "Nagaland",
  "14": "Manipur",
  "15": "Mizoram",
  "16": "Tripura",
  "17": "Meghalaya",
  "18": "Assam",
  "19": "West Bengal",
  "20": "Jharkhand",
  "21": "Odisha",
  "22": "Chhattisgarh",
  "23": "Madhya Pradesh",
  "24": "Gujarat",
  "26": "Dadra and Nagar Haveli and Daman and Diu",
  "27": "Maharashtra",
  "29": "Karnataka",
  "30": "Goa",
  "31": "Lakshadweep",
  "32": "Kerala",
  "33": "Tamil Nadu",
  "34": "Puducherry",
  "35": "Andaman and Nicobar Islands",
  "36": "Telangana",
  "37": "Andhra Pradesh",
  "38": "Ladakh",
  "97": "Other Territory",
};

/** Where an address can be: all but the number for what lies in no state. */
export const STATE_NAMES = Object.values(GST_STATES)
  .filter((name) => name !== GST_STATES["97"])
  .sort();

/** By the fourth letter of a PAN. The other letters stand for several constitutions each. */
const ENTITY_BY_PAN_TYPE: Record<string, string> = {
  C: "Private Limited Company",
  H: "Hindu Undivided Family (HUF)",
  T: "Trust",
};

/** The first that a constitution contains decides: "limited liability partnership" holds "partnership" too. */
const ENTITY_BY_CONSTITUTION = [
  ["limited liability partnership", "Limited Liability Partnership (LLP)"],
  ["proprietor", "Sole Proprietorship"],
  ["partnership", "Partnership Firm"],
  ["hindu undivided", "Hindu Undivided Family (HUF)"],
  ["trust", "Trust"],
  ["private limited", "Private Limited Company"],
  ["public limited", "Domestic Companies"],
  ["company", "Domestic Companies"],
];

/** The business entity that the GST database's constitution stands for. */
export const entityFromConstitution = (constitution = ""): string | undefined =>
  ENTITY_BY_CONSTITUTION.find(([part]) => constitution.toLowerCase().includes(part))?.[1];

const CHARS = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ";

/** The last character of a GSTIN, worked out from the 14 before it. */
export function gstinCheckDigit(first14: string): string {
  let sum = 0;
  for (const [index, char] of [...first14].entries()) {
    const product = CHARS.indexOf(char) * (index % 2 === 0 ? 1 : 2);
    sum += Math.floor(product / 36) + (product % 36);
  }
  return CHARS[(36 - (sum % 36)) % 36];
}

interface ValidGstin {
  ok: true;
  gstin: string;
  stateCode: string;
  stateName: string;
  pan: string;
  entityHint?: string;
}
export type GstinCheckResult = ValidGstin | { ok: false; reason: string };

/** What is known of a GSTIN: by itself, and from the GST database once that has answered. */
export interface VerifiedGstin extends ValidGstin {
  details?: GstinDetails;
}

const PATTERN = /^\d{2}[A-Z]{5}\d{4}[A-Z][1-9A-Z]Z[0-9A-Z]$/;

/** Checks a GSTIN by itself, without the GST database. */
export function checkGstin(text: string): GstinCheckResult {
  const gstin = text.trim().toUpperCase();
  const refuse = (reason: string) => ({ ok: false as const, reason });
  if (gstin.length !== 15) return refuse(`A GSTIN has 15 characters — this has ${gstin.length}.`);
  if (!PATTERN.test(gstin)) {
    return refuse("Not a valid GSTIN pattern (2-digit state, 10-character PAN, entity no., Z, check digit).");
  }
  const stateCode = gstin.slice(0, 2);
  const stateName = GST_STATES[stateCode];
  if (!stateName) return refuse(`${stateCode} is not a GST state code.`);
  if (gstinCheckDigit(gstin.slice(0, 14)) !== gstin[14]) {
    return refuse("The check digit does not match — a character is probably mistyped.");
  }
  const pan = gstin.slice(2, 12);
  return { ok: true, gstin, stateCode, stateName, pan, entityHint: ENTITY_BY_PAN_TYPE[pan[3]] };
}

/**
 * What a client's record says about its registration, to save with its GSTIN. Details of another number don't
 * count. A new GSTIN leaves nothing of the old one's; one that stayed keeps what the GST database doesn't say.
 */
export function gstFieldsToSave(gstin: string, storedGstin = "", details?: GstinDetails) {
  const isStored = gstin.trim() === storedGstin;
  const known = details?.gstin === gstin.trim().toUpperCase() ? details : undefined;
  const unsaid = isStored ? undefined : "";
  return {
    gstStatus: known?.status ?? unsaid,
    gstType: known?.constitution ?? unsaid,
    gstRegistrationDate: known?.registrationDate ?? unsaid,
    gstPreference: known?.preference ?? unsaid,
    gstVerifiedAt: known?.fetchedAt ?? (isStored ? undefined : null),
  };
}
