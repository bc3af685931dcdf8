import { ApiError, mayHaveSucceeded } from "./ApiError";
import { queryClient } from "./queryClient";
import { refreshVisibleQueries } from "./refresh";

const hasErrorCode = (error: unknown, code: ApiError["code"]) =>
  error instanceof ApiError && error.code === code;

/** Whether no visible query contains the record. Offline this is unknown, and the result is false. */
const isOnNoScreen = (id: string): boolean =>
  queryClient
    .getQueryCache()
    .findAll({ type: "active" })
    .every(
      ({ state: { data, error } }) =>
        hasErrorCode(error, "not_found") ||
        (!hasErrorCode(error, "offline") && !JSON.stringify(data)?.includes(`"id":"${id}"`)),
    );

/**
 * For changes that remove a record from the screen. If the answer is lost, but the record has disappeared after a
 * refresh, the change counts as successful. Otherwise the user would see an error, click again, and hit the next
 * row. Returns false if another change may have removed the record.
 */
export async function succeedIfRemoved(
  id: string,
  change: Promise<unknown>,
  mayBeRemoved = mayHaveSucceeded,
) {
  try {
    await change;
    return true;
  } catch (error) {
    if (!mayBeRemoved(error)) throw error;
    await refreshVisibleQueries();
    if (!isOnNoScreen(id)) throw error;
    return false;
  }
}

/** The server's message for a record that still exists, but that the user may not see or delete any more. */
const NO_ACCESS_MESSAGE = /isn't among/;

/** Also succeeds if another user has deleted the record first. */
export const succeedIfDeleted = (id: string, deletion: Promise<unknown>) =>
  succeedIfRemoved(
    id,
    deletion,
    (error) =>
      mayHaveSucceeded(error) || (hasErrorCode(error, "not_found") && !NO_ACCESS_MESSAGE.test(String(error))),
  );
