import { memoizeByContext } from "@/rules/secretarial/common/memoizeByContext";
import type { RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { norm, readLeadingInteger, str } from "@/rules/secretarial/common/textAndNumbers";

/** Identifies a holder by folio, the number of their account in the register of members, or else by name. */
export const hkey = (folio: unknown, name: unknown): string => str(folio) || `~${norm(name)}`;

/** The transferee's name. "Others" means a new holder, whose name is in `transfereeName`. */
export const tName = ({ transferee, transfereeName }: RegisterEntry): string =>
  (transferee === "Others" && str(transfereeName)) || str(transferee);

/** A transfer takes effect when the board approves it. Until then, the date of the transfer deed counts. */
export const transferDate = ({ approvalDate, deedDate }: RegisterEntry): string =>
  str(approvalDate) || str(deedDate);

/** Subscribers to the memorandum have their shares since the incorporation, so their allotments need no date. */
export const allotmentDate = ({ allotDate, allotType }: RegisterEntry, { company }: RulesContext): string =>
  str(allotDate) || (allotType === "Subscribers to MoA" ? str(company.incDate) : "");

/** The names of all past and present holders, each once. */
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

/** The largest whole number with which one of the values begins: 12 for "007", "12 B" and "A-40". */
export const maxInt = (values: readonly unknown[]): number =>
  values.reduce<number>((largest, value) => Math.max(largest, readLeadingInteger(value)), 0);
