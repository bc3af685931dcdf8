import type { IdentifierKind } from "@/contract/constants/auth";
import { normalizeMobileNumber } from "@/contract/mobileNumber";
import { Refusal } from "./refusal";

/** Returns the same text for different spellings of an address, so that its user is found. */
export const normalizeEmail = (email: string): string => email.trim().toLowerCase();

/** Returns the e-mail address or mobile number in the form in which it is stored. */
export function normalizeEmailOrMobile(kind: IdentifierKind, identifier: string): string {
  if (kind === "email") return normalizeEmail(identifier);
  const mobile = normalizeMobileNumber(identifier);
  if (!mobile)
    throw new Refusal("validation_failed", "This mobile number isn't complete. Check it and try again.");
  return mobile;
}

/** Returns "r•••@iyer.example" or "+91••••••3210", which only the owner can recognise. */
export function maskEmailOrMobile(identifier: string): string {
  const [name, domain] = identifier.split("@");
  if (domain) return `${name.slice(0, 1)}•••@${domain}`;
  return `${identifier.slice(0, 3)}••••••${identifier.slice(-4)}`;
}

/** Returns "AR" for "Asha Rao", and "AS" for "Asha". */
export function initialsOf(name: string): string {
  const words = name.trim().split(/\s+/);
  const letters = words.length > 1 ? `${words[0][0]}${words.at(-1)?.[0]}` : words[0].slice(0, 2);
  return letters.toUpperCase();
}
