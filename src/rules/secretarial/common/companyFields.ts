import { CIN_PATTERN, secretarialCompanyKinds } from "@/contract/constants/secretarialCompanies";
import type { EntryProblem, RegisterField } from "./model";
import { str } from "./textAndNumbers";

/**
 * The fields of the company's form. The record has properties for name, CIN, date of incorporation and class; the other
 * values are in its `data`.
 */
export const COMPANY_FIELDS: readonly RegisterField[] = [
  { k: "name", l: "Company name", t: "text", wide: true },
  {
    k: "cin",
    l: "CIN",
    t: "text",
    mono: true,
    hint: "21 characters: 1 letter + 5 digits + 2 state letters + 4 incorporation-year digits + 3 status letters + 6 digits",
  },
  {
    k: "incDate",
    l: "Date of incorporation",
    t: "date",
    hint: "Drives first financial year and first AGM deadline",
  },
  { k: "email", l: "Email ID", t: "text", hint: "Company's official email ID" },
  { k: "mobile", l: "Mobile number", t: "text", mono: true, hint: "10-digit mobile number" },
  { k: "website", l: "Website address (if any)", t: "text", hint: "Optional" },
  { k: "address", l: "Registered office address", t: "textarea", wide: true },
  { k: "kind", l: "Class", t: "select", o: secretarialCompanyKinds },
  {
    k: "small",
    l: "Small company?",
    t: "yesno",
    hint: "Small companies and OPCs need only 2 board meetings a year",
  },
  { k: "sboApplicable", l: "SBO applicable?", t: "yesno" },
  {
    k: "fdi",
    l: "Has foreign shareholders?",
    t: "yesno",
    hint: "Pre-fills FC-GPR / FC-TRS as required",
  },
];

const isValidCin = (value: unknown) => CIN_PATTERN.test(str(value).toUpperCase());
const isValidEmail = (value: unknown) => /^[^\s@]+@[^\s@]+\.[^\s@]{2,}$/.test(str(value));
const isValidMobile = (value: unknown) => /^(\+?91|0)?[6-9]\d{9}$/.test(str(value).replace(/[\s-]/g, ""));
const isValidWebsite = (value: unknown) => /^(https?:\/\/)?([\w-]+\.)+[a-z]{2,}(\/\S*)?$/i.test(str(value));

/** Returns the first problem that prevents saving a company. */
export function validateCompany(draft: Readonly<Record<string, unknown>>): EntryProblem | undefined {
  const isWrong = (field: string, isValid: (value: unknown) => boolean) =>
    str(draft[field]) !== "" && !isValid(draft[field]);
  if (!str(draft.name)) return { field: "name", message: "Enter the company name to save." };
  if (!isValidCin(draft.cin)) {
    return {
      field: "cin",
      message:
        "Invalid CIN. It must be 21 characters: 1 letter, 5 digits, 2 state letters, 4 year digits, 3 status letters and 6 digits.",
    };
  }
  if (!str(draft.kind)) return { field: "kind", message: "Select the class of company." };
  if (isWrong("email", isValidEmail)) return { field: "email", message: "Enter a valid email ID." };
  if (isWrong("mobile", isValidMobile)) {
    return { field: "mobile", message: "Enter a valid 10-digit mobile number." };
  }
  if (isWrong("website", isValidWebsite)) {
    return {
      field: "website",
      message: "Enter a valid website address, for example www.example.com.",
    };
  }
}
