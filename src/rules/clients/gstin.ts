import type { GstinDetails } from "@/contract/gstin";

/** The names of states and territories by GST state code, which is the start of a GSTIN. */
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

/** The states for addresses. "Other Territory" only exists for GST. */
export const STATE_NAMES = Object.values(GST_STATES)
  .filter((name) => name !== GST_STATES["97"])
  .sort();

/** By the fourth letter of a PAN. Letters that stand for several types of business are missing. */
const ENTITY_BY_PAN_TYPE: Record<string, string> = {
  C: "Private Limited Company",
  H: "Hindu Undivided Family (HUF)",
  T: "Trust",
};

/**
 * Part of a constitution, and its business entity. The first match counts, because "limited liability partnership"
 * also contains "partnership".
 */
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

/** The business entity for a constitution from the GST database. */
export const entityFromConstitution = (constitution = ""): string | undefined =>
  ENTITY_BY_CONSTITUTION.find(([part]) => constitution.toLowerCase().includes(part))?.[1];

const CHARS = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ";

/** Calculates the last character of a GSTIN from the 14 before it. */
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

/** A valid GSTIN. `details` are missing until the GST database has returned them. */
export interface VerifiedGstin extends ValidGstin {
  details?: GstinDetails;
}

const PATTERN = /^\d{2}[A-Z]{5}\d{4}[A-Z][1-9A-Z]Z[0-9A-Z]$/;

/**
 * Checks the format, the state code and the check digit of a GSTIN. It doesn't look up the GSTIN in the GST database.
 */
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
 * The GST details to save with a client's GSTIN. Details of another GSTIN are ignored. After a change of the GSTIN,
 * missing details are cleared; otherwise they keep their stored value.
 */
export function gstFieldsToSave(gstin: string, storedGstin = "", details?: GstinDetails) {
  const isUnchanged = gstin.trim() === storedGstin;
  const matchingDetails = details?.gstin === gstin.trim().toUpperCase() ? details : undefined;
  const missingValue = isUnchanged ? undefined : "";
  return {
    gstStatus: matchingDetails?.status ?? missingValue,
    gstType: matchingDetails?.constitution ?? missingValue,
    gstRegistrationDate: matchingDetails?.registrationDate ?? missingValue,
    gstPreference: matchingDetails?.preference ?? missingValue,
    gstVerifiedAt: matchingDetails?.fetchedAt ?? (isUnchanged ? undefined : null),
  };
}
