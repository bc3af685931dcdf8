import { formatNumber } from "./numbers";

/** "clients" becomes "Clients". */
export const capitalized = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);

/** "1 client", "3 clients". */
export const counted = (count: number, noun: string): string =>
  `${formatNumber(count)} ${noun}${count === 1 ? "" : "s"}`;

/** "Meera Pillai", or the first name alone. */
export const fullName = ({ firstName, lastName }: { firstName: string; lastName?: string | null }): string =>
  lastName ? `${firstName} ${lastName}` : firstName;

/** Mary Ann d'Souza's are "Md", as her names are written. */
export const nameInitials = ({
  firstName,
  lastName,
}: {
  firstName: string;
  lastName?: string | null;
}): string => [firstName, lastName ?? ""].map((name) => [...name][0]).join("");

/** The first two letters of a business's name, for its avatar. An emoji counts as one. */
export const businessInitials = (name: string): string => [...name].slice(0, 2).join("").toUpperCase();

/** "kavlo & Sons" becomes "k&", as it is written. Without a name it is "—". */
export const initialsOf = (name: string): string =>
  name
    .trim()
    .split(/\s+/)
    .slice(0, 2)
    .map((word) => [...word][0])
    .join("") || "—";

/** "Meera Pillai" becomes "MP", for her avatar. */
export const personInitials = (name: string): string => initialsOf(name).toUpperCase();

/** "+919825041187" becomes "+91 98250 41187", as it is read out. */
export const spacedMobile = (mobile: string): string => mobile.replace(/^\+91(\d{5})(\d{5})$/, "+91 $1 $2");

/** As people order names: the server puts accented letters after Z. */
export const compareNames = new Intl.Collator().compare;
