import { groupBy } from "@/rules/groupBy";
import { memoizeByContext, withoutEntry } from "@/rules/secretarial/common/memoizeByContext";
import type { AutofillHelpers, RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { norm, sortByText, str } from "@/rules/secretarial/common/textAndNumbers";
import { allotmentDate, hkey, maxInt, tName, transferDate } from "./holders";
import { JH_ALLOT, JH_TRANSFER, jointNames } from "./jointHolders";

/** Whose securities an entry says they are. The folio decides it, whatever the name. */
export interface FolioHolder {
  name: string;
  folio: string;
  /** Who holds them with him: nobody, unless he is a joint holder. */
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

interface Use extends FolioHolder {
  id: string | undefined;
  date: string;
  /** Its place among all, by date. */
  place: number;
}

/** Every use of a folio, by the folio and by the name. */
const folioUses = memoizeByContext((ctx) => {
  const uses: Omit<Use, "place">[] = [];
  for (const entry of ctx.all("allot")) {
    uses.push({ ...allotteeOf(entry), id: entry.id, date: allotmentDate(entry, ctx) });
  }
  for (const entry of ctx.all("transfer")) {
    const { id } = entry;
    const date = transferDate(entry);
    uses.push({ ...transferorOf(entry), id, date }, { ...transfereeOf(entry), id, date });
  }
  // What has no date yet comes last.
  const placed = sortByText(uses, ({ date }) => date || "9999-99-99")
    .map((use, place): Use => ({ ...use, place }))
    .filter(({ name }) => name);
  return {
    ofFolio: groupBy(placed, ({ folio, name }) => hkey(folio, name)),
    ofName: groupBy(placed, ({ name }) => norm(name)),
  };
});

/** Who holds a folio together with its first holder, as any of its entries tells. */
const jointOf = (ctx: RulesContext, { folio, name }: FolioHolder) =>
  folioUses(ctx)
    .ofFolio.get(hkey(folio, name))
    ?.find(({ joint }) => joint)?.joint;
const isSame = (one?: readonly string[], other?: readonly string[]) =>
  one?.map(norm).sort().join("\n") === other?.map(norm).sort().join("\n");

/**
 * The folio that somebody has, alone or with the same joint holders, as the other entries name it: the empty text for
 * whoever is listed without one.
 */
export function findFolio(
  ctx: RulesContext,
  { name, joint }: FolioHolder,
  exceptId: string | undefined,
): string | undefined {
  const uses = folioUses(ctx).ofName.get(norm(name));
  const isHis = (use: Use) => use.id !== exceptId && isSame(jointOf(ctx, use), joint);
  return (uses?.findLast((use) => use.folio && isHis(use)) ?? uses?.find(isHis))?.folio;
}

/** The next free folio, as if this entry had none: "013" after "012". */
export const nextFolio = (ctx: RulesContext, exceptId?: string): string => {
  const { all } = withoutEntry(ctx, exceptId);
  const folios = [
    ...all("allot").map(({ folio }) => folio),
    ...all("transfer").map(({ folioTo }) => folioTo),
  ];
  return String(maxInt(folios) + 1).padStart(3, "0");
};

/**
 * Fills in the folio that somebody has. Another's goes, also where it was typed or saved: the securities would be his.
 * Whoever is new gets the next one, unless there is one already: then only the name was corrected.
 */
export function fillFolio(
  draft: RegisterEntry,
  key: string,
  name: unknown,
  known: string | undefined,
  { ctx, put }: AutofillHelpers,
  next = "",
) {
  const owner = folioUses(ctx).ofFolio.get(str(draft[key]))?.[0];
  if (known !== undefined && owner && norm(owner.name) !== norm(name)) draft[key] = "";
  put(key, known ?? next);
}

/** Tells where an entry's securities would stand under somebody else, or its holder a second time. */
export function folioCheck(
  ctx: RulesContext,
  holder: FolioHolder,
  id: string | undefined,
  warn: (message: string) => void,
) {
  const { name, folio, joint } = holder;
  if (!name) return;
  const { ofFolio, ofName } = folioUses(ctx);
  const first = ofFolio.get(hkey(folio, name))?.[0];
  if (first && first.id !== id) {
    if (norm(first.name) === norm(name)) return;
    warn(`Folio ${folio} is already used for ${first.name}.`);
    return;
  }
  // The entry opens this folio.
  if (joint ?? jointOf(ctx, holder)) return;
  const other = ofName
    .get(norm(name))
    ?.find(
      (use) =>
        use.id !== id && use.folio !== folio && (!first || use.place < first.place) && !jointOf(ctx, use),
    );
  if (!other) return;
  const known = other.folio ? `has folio ${other.folio} already` : "is listed without a folio already";
  warn(`${name} ${known}: ${folio ? `with folio ${folio}` : "without it"} the holder is listed twice.`);
}
