import { bothChanges, isSameValue } from "@/rules/changes/bothChanges";
import { theirsInWords } from "@/rules/changes/theirsInWords";
import { ApiError } from "@/ui/data/engine/ApiError";
import { refusalInWords } from "@/ui/data/engine/refusalInWords";

export interface Edited<Values> {
  /** The record as it filled the form. */
  before: Values;
  values: Values;
}

/** What is sent of a form: some hold more. */
export type SentAs<Values> = (values: Values) => Readonly<Record<string, unknown>>;

/**
 * A form with what a colleague has saved since it was filled. Where both have changed the same, the user decides. What he
 * has `sent` himself, without an answer, is no colleague's: nobody knows which of his tries got through.
 */
export function takenOver<Values extends Readonly<Record<string, unknown>>>(
  { before, values }: Edited<Values>,
  newest: Values,
  sent: readonly Values[] = [],
  sentAs: SentAs<Values> = (all) => all,
) {
  const [now, ...tries] = [newest, ...sent].map(sentAs);
  const own = Object.entries(newest).filter(([name]) =>
    tries.some((known) => isSameValue(known[name], now[name])),
  );
  const { value, disputed } = bothChanges({ ...before, ...Object.fromEntries(own) }, values, newest);
  const edited: Edited<Values> = { before: newest, values: value as Values };
  return { edited, disputed };
}

/** Why a form can't be saved yet, at each field that both have changed. */
export function disputeOver(disputed: ReturnType<typeof takenOver>["disputed"]): ApiError {
  const errors = Object.fromEntries(disputed.map(({ path, theirs }) => [path, [theirsInWords(theirs)]]));
  return new ApiError("conflict", refusalInWords(errors), errors);
}
