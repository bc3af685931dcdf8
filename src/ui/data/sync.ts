import { useQuery } from "@tanstack/react-query";
import type { SyncOperations } from "@/bridge/channels";
import { ApiError } from "./engine/ApiError";
import { refreshKeys } from "./engine/refresh";

type Answer<Op extends keyof SyncOperations> = ReturnType<SyncOperations[Op]>;

/** Asks the store that the host keeps on this computer. */
async function callSync<Op extends keyof SyncOperations>(
  op: Op,
  ...[payload]: Parameters<SyncOperations[Op]>
): Promise<Answer<Op>> {
  const answer = await window.api.sync(op, payload);
  if (answer.ok) return answer.data as Answer<Op>;
  const { code, message, fieldErrors, retryAfterSeconds } = answer.error;
  throw new ApiError(code, message, fieldErrors, retryAfterSeconds);
}

/** The host syncs by itself and says nothing of most of it. */
const LOOK_EVERY_MS = 5000;

export const useProbeItems = () =>
  useQuery({
    queryKey: ["sync", "items"],
    queryFn: () => callSync("probe.list"),
    refetchInterval: LOOK_EVERY_MS,
  });
export const useSyncStatus = () =>
  useQuery({
    queryKey: ["sync", "status"],
    queryFn: () => callSync("sync.status"),
    refetchInterval: LOOK_EVERY_MS,
  });

/** Changes the store, or syncs it at once, and shows what is there then. */
export const changeStore: typeof callSync = (op, ...payload) =>
  callSync(op, ...payload).finally(() => refreshKeys(["sync"]));
