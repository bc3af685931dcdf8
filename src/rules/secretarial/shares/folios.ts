import { groupBy } from "@/rules/groupBy";
import { memoizeByContext, withoutEntry } from "@/rules/secretarial/common/memoizeByContext";
import type { AutofillHelpers, RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { norm, sortByText, str } from "@/rules/secretarial/common/textAndNumbers";
import { allotmentDate, hkey, maxInt, tName, transferDate } from "./holders";
import { JH_ALLOT, JH_TRANSFER, jointNames } from "./jointHolders";

/**
 * A holder as an allotment or a transfer names them. A folio is the number of a holder's account in the register of
 * members: entries with the same folio belong to the same holder, even under different names.
 */
export interface FolioHolder {
  name: string;
  folio: string;
  /** The names of the other joint holders. Undefined for a single holder. */
  joint?: readonly string[];
}

export const allotteeOf = (entry: RegisterEntry): FolioHolder => ({
  name: str(entry.allottee),
  folio: str(entry.folio),
  joint: JH_ALLOT.on(entry) ? jointNames(JH_ALLOT, entry) : undefined,
});
export const transferorOf = (entry: RegisterEntry): FolioHolder => ({
  name: str(entry.transferor),
  folio: str(entry.folioFrom),
});
export const transfereeOf = (entry: RegisterEntry): FolioHolder => ({
  name: tName(entry),
  folio: str(entry.folioTo),
  joint: JH_TRANSFER.on(entry) ? jointNames(JH_TRANSFER, entry) : undefined,
});

interface FolioUse extends FolioHolder {
  id: string | undefined;
  date: string;
  /** The position among the uses of all folios, by date. */
  position: number;
}

/** All holders in allotments and transfers, by their holder key and by their name. Each list is sorted by date. */
const folioUses = memoizeByContext((ctx) => {
  const uses: Omit<FolioUse, "position">[] = [];
  for (const entry of ctx.all("allot")) {
    uses.push({ ...allotteeOf(entry), id: entry.id, date: allotmentDate(entry, ctx) });
  }
  for (const entry of ctx.all("transfer")) {
    const { id } = entry;
    const date = transferDate(entry);
    uses.push({ ...transferorOf(entry), id, date }, { ...transfereeOf(entry), id, date });
  }
  // Entries without a date come last.
  const namedUses = sortByText(uses, ({ date }) => date || "9999-99-99")
    .map((use, position): FolioUse => ({ ...use, position }))
    .filter(({ name }) => name);
  return {
    byHolderKey: groupBy(namedUses, ({ folio, name }) => hkey(folio, name)),
    byName: groupBy(namedUses, ({ name }) => norm(name)),
  };
});

/** The names of a folio's joint holders. Not every entry with the folio contains them. */
const findJointHolders = (ctx: RulesContext, { folio, name }: FolioHolder) =>
  folioUses(ctx)
    .byHolderKey.get(hkey(folio, name))
    ?.find(({ joint }) => joint)?.joint;
const haveSameNames = (one?: readonly string[], other?: readonly string[]) =>
  one?.map(norm).sort().join("\n") === other?.map(norm).sort().join("\n");

/**
 * Finds the folio that a holder has in entries other than `exceptId`. Somebody who also holds securities jointly has
 * another folio for them. Returns an empty text if the entries name the holder without a folio, and undefined if they
 * don't name the holder.
 */
export function findFolio(
  ctx: RulesContext,
  { name, joint }: FolioHolder,
  exceptId: string | undefined,
): string | undefined {
  const uses = folioUses(ctx).byName.get(norm(name));
  const isSameHolder = (use: FolioUse) =>
    use.id !== exceptId && haveSameNames(findJointHolders(ctx, use), joint);
  return (uses?.findLast((use) => use.folio && isSameHolder(use)) ?? uses?.find(isSameHolder))?.folio;
}

/** The next free folio, such as "013" after "012". Ignores the folio of the entry `exceptId`. */
export const nextFolio = (ctx: RulesContext, exceptId?: string): string => {
  const { all } = withoutEntry(ctx, exceptId);
  const folios = [
    ...all("allot").map(({ folio }) => folio),
    ...all("transfer").map(({ folioTo }) => folioTo),
  ];
  return String(maxInt(folios) + 1).padStart(3, "0");
};

/**
 * Fills in the folio, in the field `key`, after the holder's name has changed to `name`. `knownFolio` is the folio that
 * this holder has in other entries. It is undefined for a new holder, who gets `newFolio`. If the entry already has a folio,
 * a new holder keeps it, because only the spelling of the name was corrected.
 */
export function fillFolio(
  draft: RegisterEntry,
  key: string,
  name: unknown,
  knownFolio: string | undefined,
  { ctx, put }: AutofillHelpers,
  newFolio = "",
) {
  const folioOwner = folioUses(ctx).byHolderKey.get(str(draft[key]))?.[0];
  // Another holder's folio is removed even if it was typed or saved, because the securities would count as theirs.
  if (knownFolio !== undefined && folioOwner && norm(folioOwner.name) !== norm(name)) draft[key] = "";
  put(key, knownFolio ?? newFolio);
}

/** Warns if an entry's folio belongs to another holder, or if the holder has another folio already. */
export function folioCheck(
  ctx: RulesContext,
  holder: FolioHolder,
  id: string | undefined,
  warn: (message: string) => void,
) {
  const { name, folio, joint } = holder;
  if (!name) return;
  const { byHolderKey, byName } = folioUses(ctx);
  const firstUse = byHolderKey.get(hkey(folio, name))?.[0];
  if (firstUse && firstUse.id !== id) {
    if (norm(firstUse.name) === norm(name)) return;
    warn(`Folio ${folio} is already used for ${firstUse.name}.`);
    return;
  }
  // This entry is the first with its folio, which is right for a joint holding. Other holders need only one folio.
  if (joint ?? findJointHolders(ctx, holder)) return;
  const otherUse = byName
    .get(norm(name))
    ?.find(
      (use) =>
        use.id !== id &&
        use.folio !== folio &&
        (!firstUse || use.position < firstUse.position) &&
        !findJointHolders(ctx, use),
    );
  if (!otherUse) return;
  const otherFolio = otherUse.folio
    ? `already has folio ${otherUse.folio}`
    : "is already listed without a folio";
  warn(
    `${name} ${otherFolio}. ${folio ? `With folio ${folio}` : "Without a folio"}, the holder is listed twice.`,
  );
}
