import { memoizeByContext } from "@/rules/secretarial/common/memoizeByContext";
import type { RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { inr, norm, num, removeFloatError, str } from "@/rules/secretarial/common/textAndNumbers";
import { inc } from "./authorisedCapital";

/** The type of the first allotment, to the people who signed the memorandum at the incorporation. */
export const SUBSCRIBER_ALLOTMENT = "Subscribers to MoA";

interface MoaSubscriber {
  /** The name. */
  n: string;
  /** The type of securities. */
  t: string;
  /** The number of securities. */
  q: number;
  /** The face value of one, in rupees. */
  f: number;
}

/** The subscribers in an incorporation entry, including those whose fields are still empty. */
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
  /** The subscriber's name in lower case. Undefined if the finding isn't about a single subscriber. */
  name?: string;
}

/** Compares the subscribers in the memorandum with the allotments to subscribers. */
function findDifferences(moa: readonly RegisterEntry[], allot: readonly RegisterEntry[]): SubscriberIssue[] {
  const namedSubscribers = subscriberSlots(moa.find(inc)).filter(({ n }) => n);
  const allotments = allot.filter(
    ({ allotType, allottee }) => allotType === SUBSCRIBER_ALLOTMENT && str(allottee),
  );
  if (!namedSubscribers.length) {
    return allotments.length
      ? [
          {
            m: "Allotments to subscribers of the MoA are recorded, but the subscribers are not entered in the MoA tab (Incorporation entry).",
          },
        ]
      : [];
  }
  const issues: SubscriberIssue[] = [];
  for (const { n, t, q, f } of namedSubscribers) {
    const name = norm(n);
    const add = (m: string) => issues.push({ m, name });
    const ownAllotments = allotments.filter(({ allottee }) => norm(allottee) === name);
    if (!ownAllotments.length) {
      add(`MoA subscriber "${n}" has no "${SUBSCRIBER_ALLOTMENT}" allotment in the Allotments tab.`);
      continue;
    }
    const hasOtherType = ({ secType }: RegisterEntry) => t !== "" && str(secType) !== "" && secType !== t;
    const otherAllotment = ownAllotments.find(hasOtherType);
    if (otherAllotment)
      add(`"${n}": the MoA shows ${t}, but the allotment is of ${str(otherAllotment.secType)}.`);
    const matchingAllotments = ownAllotments.filter((allotment) => !hasOtherType(allotment));
    const allotted = matchingAllotments.reduce((sum, { qty }) => removeFloatError(sum + num(qty)), 0);
    if (allotted !== q) {
      add(`"${n}": the MoA shows ${inr(q)} securities, but the Allotments tab shows ${inr(allotted)}.`);
    }
    if (f && matchingAllotments.some(({ fv }) => num(fv) && num(fv) !== f)) {
      add(`"${n}": the face value in the MoA (₹${inr(f)}) differs from the Allotments tab.`);
    }
  }
  const subscriberNames = new Set(namedSubscribers.map(({ n }) => norm(n)));
  for (const { allottee } of allotments) {
    const name = norm(allottee);
    if (subscriberNames.has(name)) continue;
    issues.push({
      m: `Allotment to "${str(allottee)}" is marked as a subscriber to the MoA, but the MoA does not name this subscriber.`,
      name,
    });
  }
  return issues;
}

const findSavedDifferences = memoizeByContext((ctx) => findDifferences(ctx.all("moa"), ctx.all("allot")));

/** Replaces the saved version of an entry, or adds a new entry at the end. */
function withEditedEntry(entries: readonly RegisterEntry[], entry: RegisterEntry): readonly RegisterEntry[] {
  const index = entry.id === undefined ? -1 : entries.findIndex(({ id }) => id === entry.id);
  return index < 0 ? [...entries, entry] : entries.with(index, entry);
}

/** Returns the differences between memorandum and allotments, including unsaved changes in the entry `edited`. */
export function subIssues(
  ctx: RulesContext,
  edited?: RegisterEntry,
  register?: "moa" | "allot",
): readonly SubscriberIssue[] {
  if (!edited || !register || ctx.all(register).includes(edited)) return findSavedDifferences(ctx);
  const [moa, allot] = [ctx.all("moa"), ctx.all("allot")];
  return register === "moa"
    ? findDifferences(withEditedEntry(moa, edited), allot)
    : findDifferences(moa, withEditedEntry(allot, edited));
}
