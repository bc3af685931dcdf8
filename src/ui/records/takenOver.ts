import { bothChanges, isAsSent } from "@/rules/changes/bothChanges";
import { theirsInWords } from "@/rules/changes/theirsInWords";
import { ApiError } from "@/ui/data/engine/ApiError";
import { refusalInWords } from "@/ui/data/engine/refusalInWords";

export interface Edited<Values> {
  /** The record as the user knows it. */
  before: Values;
  values: Values;
  /** What he has changed and sent without an answer: any of it may be stored. */
  unanswered?: readonly Readonly<Record<string, unknown>>[];
}

/** A form over its record as that is stored by now. Where a colleague has changed the same, the user decides. */
export function takenOver<Values extends Readonly<Record<string, unknown>>>(
  { before, values, unanswered = [] }: Edited<Values>,
  newest: Values,
) {
  const own = Object.entries(newest).filter(([name, now]) =>
    unanswered.some((sent) => name in sent && isAsSent(sent[name], now)),
  );
  const { value, disputed } = bothChanges({ ...before, ...Object.fromEntries(own) }, values, newest);
  const edited: Edited<Values> = { before: newest, values: value as Values, unanswered };
  return { edited, disputed };
}

/** Why a form can't be saved yet, at each field that both have changed. */
export function disputeOver(disputed: ReturnType<typeof takenOver>["disputed"]): ApiError {
  const errors = Object.fromEntries(disputed.map(({ path, theirs }) => [path, [theirsInWords(theirs)]]));
  return new ApiError("conflict", refusalInWords(errors), errors);
}
