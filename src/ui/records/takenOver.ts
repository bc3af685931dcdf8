import { bothChanges } from "@/rules/changes/bothChanges";
import { ApiError } from "@/ui/data/engine/ApiError";
import { refusalInWords } from "@/ui/data/engine/refusalInWords";

export interface Edited<Values> {
  /** The record as it filled the form. */
  before: Values;
  values: Values;
}

/** An id, or a picture. */
const UNREADABLE = /^([\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$|data:)/i;

/** What the user reads at a field that a colleague has changed too. */
export function theirsInWords(theirs: unknown): string {
  const keep = "meanwhile. Save again to keep yours.";
  if (theirs === undefined || theirs === null || theirs === "") return `A colleague has emptied this ${keep}`;
  const isShown = typeof theirs === "number" || (typeof theirs === "string" && !UNREADABLE.test(theirs));
  return isShown
    ? `A colleague has saved “${theirs}” here ${keep}`
    : `A colleague has changed this too ${keep}`;
}

/** A form with what a colleague has saved since it was filled. Where both have changed the same, the user decides. */
export function takenOver<Values>({ before, values }: Edited<Values>, newest: Values) {
  const { value, disputed } = bothChanges(before, values, newest);
  const edited: Edited<Values> = { before: newest, values: value as Values };
  return { edited, disputed };
}

/** Why a form can't be saved yet, at each field that both have changed. */
export function disputeOver(disputed: ReturnType<typeof takenOver>["disputed"]): ApiError {
  const errors = Object.fromEntries(disputed.map(({ path, theirs }) => [path, [theirsInWords(theirs)]]));
  return new ApiError("conflict", refusalInWords(errors), errors);
}
