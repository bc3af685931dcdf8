import { memoizeByContext } from "@/rules/secretarial/common/memoizeByContext";
import type { RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { inr, norm, num, removeFloatError, str } from "@/rules/secretarial/common/textAndNumbers";
import { inc } from "./authorisedCapital";

export const SUBSCRIBER_ALLOTMENT = "Subscribers to MoA";

interface MoaSubscriber {
  n: string;
  /** The type of securities, how many, and the face value of each. */
  t: string;
  q: number;
  f: number;
}

/** The subscribers' fields of an incorporation entry, filled or not. */
export const subscriberSlots = (entry: RegisterEntry | undefined): MoaSubscriber[] =>
  Array.from({ length: Math.min(Math.max(Math.trunc(num(entry?.subCount)), 0), 20) }, (_, index) => {
    const slot = `sub${index + 1}`;
    return {
      n: str(entry?.[`${slot}Name`]),
      t: str(entry?.[`${slot}Type`]),
      q: num(entry?.[`${slot}Qty`]),
      f: num(entry?.[`${slot}Fv`]),
    };
  });

export const subscribers = (ctx: RulesContext): MoaSubscriber[] =>
  subscriberSlots(ctx.all("moa").find(inc)).filter(({ n, q }) => n || q);

interface SubscriberIssue {
  m: string;
  /** Whom it is about, in small letters; nobody when it is about all. */
  name?: string;
}

/** Where the memorandum and the allotments to its subscribers differ. */
function differences(moa: readonly RegisterEntry[], allot: readonly RegisterEntry[]): SubscriberIssue[] {
  const named = subscriberSlots(moa.find(inc)).filter(({ n }) => n);
  const allotments = allot.filter(
    ({ allotType, allottee }) => allotType === SUBSCRIBER_ALLOTMENT && str(allottee),
  );
  if (!named.length) {
    return allotments.length
      ? [
          {
            m: "Allotments to subscribers of the MoA are recorded, but the subscribers are not entered in the MoA tab (Incorporation entry).",
          },
        ]
      : [];
  }
  const issues: SubscriberIssue[] = [];
  for (const { n, t, q, f } of named) {
    const name = norm(n);
    const add = (m: string) => issues.push({ m, name });
    const mine = allotments.filter(({ allottee }) => norm(allottee) === name);
    if (!mine.length) {
      add(`MoA subscriber "${n}" has no "${SUBSCRIBER_ALLOTMENT}" allotment in the Allotments tab.`);
      continue;
    }
    const isOther = ({ secType }: RegisterEntry) => t !== "" && str(secType) !== "" && secType !== t;
    const other = mine.find(isOther);
    if (other) add(`"${n}": the MoA shows ${t}, but the allotment is of ${str(other.secType)}.`);
    const matching = mine.filter((allotment) => !isOther(allotment));
    const allotted = matching.reduce((sum, { qty }) => removeFloatError(sum + num(qty)), 0);
    if (allotted !== q) {
      add(`"${n}": the MoA shows ${inr(q)} securities, but the Allotments tab shows ${inr(allotted)}.`);
    }
    if (f && matching.some(({ fv }) => num(fv) && num(fv) !== f)) {
      add(`"${n}": the face value in the MoA (₹${inr(f)}) differs from the Allotments tab.`);
    }
  }
  const known = new Set(named.map(({ n }) => norm(n)));
  for (const { allottee } of allotments) {
    const name = norm(allottee);
    if (known.has(name)) continue;
    issues.push({
      m: `Allotment to "${str(allottee)}" is marked as a subscriber to the MoA, but the MoA does not name this subscriber.`,
      name,
    });
  }
  return issues;
}

const savedDifferences = memoizeByContext((ctx) => differences(ctx.all("moa"), ctx.all("allot")));

/** The entry in the place of its saved version, or at the end. */
function including(entries: readonly RegisterEntry[], entry: RegisterEntry): readonly RegisterEntry[] {
  const place = entry.id === undefined ? -1 : entries.findIndex(({ id }) => id === entry.id);
  return place < 0 ? [...entries, entry] : entries.with(place, entry);
}

/** The same for the whole book, or with an entry of one of the two registers as it is being edited. */
export function subIssues(
  ctx: RulesContext,
  edited?: RegisterEntry,
  register?: "moa" | "allot",
): readonly SubscriberIssue[] {
  if (!edited || !register || ctx.all(register).includes(edited)) return savedDifferences(ctx);
  const [moa, allot] = [ctx.all("moa"), ctx.all("allot")];
  return register === "moa"
    ? differences(including(moa, edited), allot)
    : differences(moa, including(allot, edited));
}
