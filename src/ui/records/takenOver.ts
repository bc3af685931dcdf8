import { bothChanges } from "@/rules/changes/bothChanges";
import { ApiError } from "@/ui/data/engine/ApiError";
import { refusalInWords } from "@/ui/data/engine/refusalInWords";

export interface Edited<Values> {
  /** The record as it filled the form. */
  before: Values;
  values: Values;
}

const ID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;

/** What the user reads at a field that a colleague has changed too. */
export function theirsInWords(theirs: unknown): string {
  const keep = "meanwhile. Save again to keep yours.";
  if (theirs === undefined || theirs === null || theirs === "") return `A colleague has emptied this ${keep}`;
  const isShown = typeof theirs === "number" || (typeof theirs === "string" && !ID.test(theirs));
  return isShown
    ? `A colleague has saved “${theirs}” here ${keep}`
    : `A colleague has changed this too ${keep}`;
}

/** A form with what a colleague has saved since it was filled, and why it can't be saved yet: both have changed the same. */
export function takenOver<Values>(
  { before, values }: Edited<Values>,
  newest: Values,
): { edited: Edited<Values>; refusal?: ApiError } {
  const { value, disputed } = bothChanges(before, values, newest);
  const edited = { before: newest, values: value as Values };
  if (disputed.length === 0) return { edited };
  const errors = Object.fromEntries(disputed.map(({ path, theirs }) => [path, [theirsInWords(theirs)]]));
  return { edited, refusal: new ApiError("conflict", refusalInWords(errors), errors) };
}
