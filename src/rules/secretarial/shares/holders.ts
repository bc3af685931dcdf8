import { memoizeByContext } from "@/rules/secretarial/common/memoizeByContext";
import type { RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { norm, readLeadingInteger, str } from "@/rules/secretarial/common/textAndNumbers";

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

/** Everybody whom the share registers ever named. */
export const allHolderNames = memoizeByContext((ctx): readonly string[] => {
  const names = new Map<string, string>();
  const add = (name: string) => name && names.set(norm(name), name);
  for (const { allottee } of ctx.all("allot")) add(str(allottee));
  for (const transfer of ctx.all("transfer")) {
    add(tName(transfer));
    if (!names.has(norm(transfer.transferor))) add(str(transfer.transferor));
  }
  return [...names.values()];
});

/** The largest whole number that one of the values begins with. */
export const maxInt = (values: readonly unknown[]): number =>
  values.reduce<number>((largest, value) => Math.max(largest, readLeadingInteger(value)), 0);
