import { formatNumber } from "./numbers";

/** "Clients" for "clients". */
export const capitalize = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);

/** "1 client", "3 clients". */
export const pluralize = (count: number, noun: string): string =>
  `${formatNumber(count)} ${noun}${count === 1 ? "" : "s"}`;

/** "Meera Pillai", or only the first name. */
export const fullName = ({ firstName, lastName }: { firstName: string; lastName?: string | null }): string =>
  lastName ? `${firstName} ${lastName}` : firstName;

/** "Md" for Mary Ann d'Souza. The letters aren't capitalized. */
export const nameInitials = ({
  firstName,
  lastName,
}: {
  firstName: string;
  lastName?: string | null;
}): string => [firstName, lastName ?? ""].map((name) => [...name][0]).join("");

/** The first two letters of a business's name, for its avatar. An emoji counts as one letter. */
export const businessInitials = (name: string): string => [...name].slice(0, 2).join("").toUpperCase();

/** "k&" for "kavlo & Sons", or "—" without a name. The letters aren't capitalized. */
export const initialsOf = (name: string): string =>
  name
    .trim()
    .split(/\s+/)
    .slice(0, 2)
    .map((word) => [...word][0])
    .join("") || "—";

/** "MP" for "Meera Pillai": like `initialsOf`, but always in capital letters. */
export const personInitials = (name: string): string => initialsOf(name).toUpperCase();

/** "+91 98250 41187" for "+919825041187". */
export const formatMobile = (mobile: string): string => mobile.replace(/^\+91(\d{5})(\d{5})$/, "+91 $1 $2");

/** Compares names in alphabetical order. The server's order is different: it has accented letters after Z. */
export const compareNames = new Intl.Collator().compare;
