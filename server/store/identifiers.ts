import type { IdentifierKind } from "@/contract/choices/auth";
import { mobileNumberIn } from "@/contract/mobileNumber";
import { Refusal } from "./refusal";

/** One form for each address, so that the same person is found however it was typed. */
export const normalEmail = (email: string): string => email.trim().toLowerCase();

export function normalIdentifier(kind: IdentifierKind, identifier: string): string {
  if (kind === "email") return normalEmail(identifier);
  const mobile = mobileNumberIn(identifier);
  if (!mobile)
    throw new Refusal("validation_failed", "This mobile number isn't complete. Check it and try again.");
  return mobile;
}

/** Enough to recognise one's own address, not enough to learn it: "r•••@iyer.example", "+91••••••3210". */
export function masked(identifier: string): string {
  const [name, domain] = identifier.split("@");
  if (domain) return `${name.slice(0, 1)}•••@${domain}`;
  return `${identifier.slice(0, 3)}••••••${identifier.slice(-4)}`;
}

/** Two capital letters for a person: of the first and the last name, or the first two of a single one. */
export function initialsOf(name: string): string {
  const words = name.trim().split(/\s+/);
  const letters = words.length > 1 ? `${words[0][0]}${words.at(-1)?.[0]}` : words[0].slice(0, 2);
  return letters.toUpperCase();
}
