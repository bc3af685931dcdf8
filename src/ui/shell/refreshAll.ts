import { useLiveConnection } from "@/ui/data/api/liveConnection";
import { queryClient } from "@/ui/data/api/queryClient";
import { refreshQueries } from "@/ui/data/api/refresh";
import { useAuthStore } from "@/ui/data/authStore";
import { showErrorToast, useToastStore } from "@/ui/kit/overlays/toastStore";

/** Reloads the user's permissions and all visible data, and shows in a toast whether it succeeded. */
export async function refreshAll(): Promise<void> {
  // Tells the main process to keep the live connection. A new one would reload all data once more.
  const isConnected = useLiveConnection.getState().isUp;
  await Promise.all([useAuthStore.getState().restoreSession({ isConnected }), refreshQueries({})]);
  const activeQueries = queryClient.getQueryCache().findAll({ type: "active" });
  const failedQuery = activeQueries.find(({ state }) => state.status === "error");
  if (failedQuery) showErrorToast("Couldn't refresh", failedQuery.state.error);
  else useToastStore.getState().push({ title: "Refreshed", tone: "success" });
}
