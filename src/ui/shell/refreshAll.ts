import { useAuthStore } from "@/ui/data/authStore";
import { useLiveConnection } from "@/ui/data/engine/liveConnection";
import { queryClient } from "@/ui/data/engine/queryClient";
import { refresh } from "@/ui/data/engine/refresh";
import { tellFailure, useToastStore } from "@/ui/kit/overlays/toastStore";

/** Loads again all that was read from the server, with what the user may do there, and says whether it could. */
export async function refreshAll(): Promise<void> {
  // A live connection that is made anew would load it all once more.
  const isConnected = useLiveConnection.getState().isUp;
  await Promise.all([useAuthStore.getState().restoreSession({ isConnected }), refresh({})]);
  const shown = queryClient.getQueryCache().findAll({ type: "active" });
  const failed = shown.find(({ state }) => state.status === "error");
  if (failed) tellFailure("Couldn't refresh", failed.state.error);
  else useToastStore.getState().push({ title: "Refreshed", tone: "success" });
}
