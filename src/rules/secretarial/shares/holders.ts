import type { RegisterEntry, RulesContext } from "@/rules/secretarial/book/model";
import { perContext } from "@/rules/secretarial/book/perContext";
import { norm, str, whole } from "@/rules/secretarial/book/values";

/** What tells holders apart: the folio, or the name of one who has none. */
export const hkey = (folio: unknown, name: unknown): string => str(folio) || `~${norm(name)}`;

/** Who receives a transfer. "Others" is a new holder, whose name stands in a field of its own. */
export const tName = ({ transferee, transfereeName }: RegisterEntry): string =>
  (transferee === "Others" && str(transfereeName)) || str(transferee);

/** A transfer counts from the board's approval, or from its deed while there is none. */
export const transferDate = ({ approvalDate, deedDate }: RegisterEntry): string =>
  str(approvalDate) || str(deedDate);

/** The subscribers to the memorandum hold their shares from the incorporation on. */
export const allotmentDate = ({ allotDate, allotType }: RegisterEntry, { company }: RulesContext): string =>
  str(allotDate) || (allotType === "Subscribers to MoA" ? str(company.incDate) : "");

/** Where somebody was last named as allottee or transferee. */
interface DirectoryEntry {
  name: string;
  folio: string;
  /** The face value of what he got. */
  fv: unknown;
}

/** Everybody whom the share registers ever named, by his name in small letters. */
export const directory = perContext((ctx): ReadonlyMap<string, DirectoryEntry> => {
  const people = new Map<string, DirectoryEntry>();
  const add = (name: string, folio: unknown, fv: unknown) => {
    if (name) people.set(norm(name), { name, folio: str(folio), fv });
  };
  for (const { allottee, folio, fv } of ctx.all("allot")) add(str(allottee), folio, fv);
  for (const transfer of ctx.all("transfer")) {
    const { transferor, folioFrom, folioTo, fv } = transfer;
    add(tName(transfer), folioTo, fv);
    if (!people.has(norm(transferor))) add(str(transferor), folioFrom, fv);
  }
  return people;
});

/** The largest whole number that one of the values begins with. */
export const maxInt = (values: readonly unknown[]): number =>
  values.reduce<number>((largest, value) => Math.max(largest, whole(value)), 0);
