import { useQuery } from "@tanstack/react-query";
import type { SyncOperations } from "@/bridge/channels";
import { ApiError } from "./api/ApiError";
import { refreshByKey } from "./api/refresh";

type Answer<Op extends keyof SyncOperations> = ReturnType<SyncOperations[Op]>;

/** Calls the data store that the main process has on this computer. */
async function callSync<Op extends keyof SyncOperations>(
  op: Op,
  ...[payload]: Parameters<SyncOperations[Op]>
): Promise<Answer<Op>> {
  const answer = await window.api.sync(op, payload);
  if (answer.ok) return answer.data as Answer<Op>;
  const { code, message, fieldErrors, retryAfterSeconds } = answer.error;
  throw new ApiError(code, message, fieldErrors, retryAfterSeconds);
}

/** The main process syncs in the background and doesn't report all changes. */
const POLLING_INTERVAL_MS = 5000;

export const useProbeItems = () =>
  useQuery({
    queryKey: ["sync", "items"],
    queryFn: () => callSync("probe.list"),
    refetchInterval: POLLING_INTERVAL_MS,
  });
export const useSyncStatus = () =>
  useQuery({
    queryKey: ["sync", "status"],
    queryFn: () => callSync("sync.status"),
    refetchInterval: POLLING_INTERVAL_MS,
  });

/** Changes the local data store or starts a sync, then refreshes what the screen shows of it. */
export const changeSyncStore: typeof callSync = (op, ...payload) =>
  callSync(op, ...payload).finally(() => refreshByKey(["sync"]));
