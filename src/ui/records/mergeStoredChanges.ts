import { isStoredAsSent, mergeChanges } from "@/rules/changes/mergeChanges";
import { otherValueMessage } from "@/rules/changes/otherValueMessage";
import { ApiError } from "@/ui/data/api/ApiError";
import { fieldErrorMessage } from "@/ui/data/api/fieldErrorMessage";

export interface EditedValues<Values> {
  /** The stored record as last seen by the user. */
  before: Values;
  values: Values;
  /** Changes that were sent without getting an answer. Each of them may have been stored. */
  unanswered?: readonly Readonly<Record<string, unknown>>[];
}

/**
 * Merges the latest stored values into a form that the user is editing. `conflicts` has the values that both the
 * user and another user have changed.
 */
export function mergeStoredChanges<Values extends Readonly<Record<string, unknown>>>(
  { before, values, unanswered = [] }: EditedValues<Values>,
  latestStored: Values,
) {
  const ownChanges = Object.entries(latestStored).filter(([name, storedValue]) =>
    unanswered.some((sent) => name in sent && isStoredAsSent(sent[name], storedValue)),
  );
  const { value, conflicts } = mergeChanges(
    { ...before, ...Object.fromEntries(ownChanges) },
    values,
    latestStored,
  );
  const edited: EditedValues<Values> = { before: latestStored, values: value as Values, unanswered };
  return { edited, conflicts };
}

/** The error for values that both the user and another user have changed. It shows the other user's values. */
export function conflictError(conflicts: ReturnType<typeof mergeStoredChanges>["conflicts"]): ApiError {
  const errors = Object.fromEntries(conflicts.map(({ path, theirs }) => [path, [otherValueMessage(theirs)]]));
  return new ApiError("conflict", fieldErrorMessage(errors), errors);
}
