import { formatNumber } from "./numbers";

/** "clients" becomes "Clients". */
export const capitalized = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);

/** "1 client", "3 clients". */
export const counted = (count: number, noun: string): string =>
  `${formatNumber(count)} ${noun}${count === 1 ? "" : "s"}`;

/** "Meera Pillai", or the first name alone. */
export const fullName = ({ firstName, lastName }: { firstName: string; lastName?: string | null }): string =>
  lastName ? `${firstName} ${lastName}` : firstName;

/** An emoji counts as one letter. */
const firstLetters = (text: string, count: number) => [...text].slice(0, count).join("").toUpperCase();

/** The first two letters of a business's name, for its avatar. */
export const businessInitials = (name: string): string => firstLetters(name, 2);

/** "Meera Pillai" becomes "MP", for her avatar. Without a name it is "—". */
export const personInitials = (name: string): string =>
  name
    .trim()
    .split(/\s+/)
    .slice(0, 2)
    .map((word) => firstLetters(word, 1))
    .join("") || "—";

/** "+919825041187" becomes "+91 98250 41187", as it is read out. */
export const spacedMobile = (mobile: string): string => mobile.replace(/^\+91(\d{5})(\d{5})$/, "+91 $1 $2");

/** As people order names: the server puts accented letters after Z. */
export const compareNames = new Intl.Collator().compare;
