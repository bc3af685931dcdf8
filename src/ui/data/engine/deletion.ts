import { ApiError, mayBeMade } from "./ApiError";
import { queryClient } from "./queryClient";
import { refreshShown } from "./refresh";

const isSaid = (error: unknown, code: ApiError["code"]) => error instanceof ApiError && error.code === code;

/** Whether no screen holds a record any more. On a dead line nobody knows. */
const isGone = (id: string): boolean =>
  queryClient
    .getQueryCache()
    .findAll({ type: "active" })
    .every(
      ({ state: { data, error } }) =>
        isSaid(error, "not_found") ||
        (!isSaid(error, "offline") && !JSON.stringify(data)?.includes(`"id":"${id}"`)),
    );

/**
 * A change that takes a record off the screen counts as made once it has gone, also when no answer came. Whoever reads of
 * a failure presses again, and by then the next row lies under the pointer. Answers whether it was surely this change.
 */
export async function untilGone(id: string, change: Promise<unknown>, mayBeDone = mayBeMade) {
  try {
    await change;
    return true;
  } catch (error) {
    if (!mayBeDone(error)) throw error;
    await refreshShown();
    if (!isGone(id)) throw error;
    return false;
  }
}

/** A colleague may have been faster. What he has only taken from the user is on no screen either, but others still have it. */
export const untilDeleted = (id: string, deletion: Promise<unknown>) =>
  untilGone(
    id,
    deletion,
    (error) => mayBeMade(error) || (isSaid(error, "not_found") && !/isn't among/.test(String(error))),
  );
