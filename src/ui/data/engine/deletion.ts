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
 * What is gone counts as deleted, also when no answer came or a colleague was faster. Whoever reads of a failure presses
 * again, and by then the next row lies under the pointer.
 */
export async function untilGone(id: string, deletion: Promise<unknown>): Promise<void> {
  try {
    await deletion;
  } catch (error) {
    if (!mayBeMade(error) && !isSaid(error, "not_found")) throw error;
    await refreshShown();
    if (!isGone(id)) throw error;
  }
}
