import { refreshKeys } from "@/ui/data/queryClient";
import { useToastStore } from "@/ui/kit/toastStore";

/** Loads again all that was read from the server. */
export function refreshAll(): void {
  refreshKeys([]);
  useToastStore.getState().push({ title: "Refreshed", tone: "success" });
}
