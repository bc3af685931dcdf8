import { useLiveConnection } from "@/ui/data/api/liveConnection";
import { queryClient } from "@/ui/data/api/queryClient";
import { refreshQueries } from "@/ui/data/api/refresh";
import { useAuthStore } from "@/ui/data/authStore";
import { showErrorToast, useToastStore } from "@/ui/kit/overlays/toastStore";

/** Loads again all that was read from the server, with what the user may do there, and says whether it could. */
export async function refreshAll(): Promise<void> {
  // A live connection that is made anew would load it all once more.
  const isConnected = useLiveConnection.getState().isUp;
  await Promise.all([useAuthStore.getState().restoreSession({ isConnected }), refreshQueries({})]);
  const shown = queryClient.getQueryCache().findAll({ type: "active" });
  const failed = shown.find(({ state }) => state.status === "error");
  if (failed) showErrorToast("Couldn't refresh", failed.state.error);
  else useToastStore.getState().push({ title: "Refreshed", tone: "success" });
}
