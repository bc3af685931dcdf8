import { fmtD } from "@/rules/secretarial/common/dates";

/** An id, or a picture. */
const UNREADABLE = /^([\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$|data:)/i;

/** What the user reads at a field that a colleague has changed too. */
export function otherValueMessage(theirs: unknown): string {
  const keep = "meanwhile. Save again to keep yours.";
  if (theirs === undefined || theirs === null || theirs === "") return `A colleague has emptied this ${keep}`;
  const isShown = typeof theirs === "number" || (typeof theirs === "string" && !UNREADABLE.test(theirs));
  return isShown
    ? `A colleague has saved “${fmtD(theirs)}” here ${keep}`
    : `A colleague has changed this too ${keep}`;
}
