import { bothChanges } from "@/rules/changes/bothChanges";
import { theirsInWords } from "@/rules/changes/theirsInWords";
import { ApiError } from "@/ui/data/engine/ApiError";
import { refusalInWords } from "@/ui/data/engine/refusalInWords";

export interface Edited<Values> {
  /** The record as it filled the form. */
  before: Values;
  values: Values;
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
