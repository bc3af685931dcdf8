import { RefreshCw } from "lucide-react";
import { useState } from "react";
import { changeSyncStore, useSyncStatus } from "@/ui/data/sync";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { QueryState } from "@/ui/records/QueryState";
import { ProbeItems } from "./ProbeItems";

/** Shows developers which changes on this computer haven't been sent to the server yet. */
export function SyncDebugView() {
  const query = useSyncStatus();
  const { pendingCount = 0, lastSyncedAt, cursor } = query.data ?? {};
  const [isSyncing, setIsSyncing] = useState(false);

  async function syncNow() {
    setIsSyncing(true);
    try {
      await changeSyncStore("sync.triggerNow");
    } catch (error) {
      const body = (error instanceof Error && error.message) || "Changes stay queued locally.";
      useToastStore.getState().push({ title: "Could not reach the server", body, tone: "warning" });
    } finally {
      setIsSyncing(false);
    }
  }

  return (
    <QueryState query={query} noun="the local store">
      <SettingsCard
        title="Sync Status"
        subtitle="Runs automatically every 30s too."
        icon={RefreshCw}
        hue="amber"
        actions={
          <Button variant="primary" disabled={isSyncing} onClick={syncNow}>
            {isSyncing ? "Syncing…" : "Sync Now"}
          </Button>
        }
      >
        <div className="flex flex-wrap gap-x-8 gap-y-2 px-3.5 pt-3 text-secondary">
          <span>
            Pending in outbox:{" "}
            <Badge variant={pendingCount > 0 ? "warning" : "success"}>{pendingCount}</Badge>
          </span>
          <span>Last synced: {lastSyncedAt ? new Date(lastSyncedAt).toLocaleTimeString() : "never"}</span>
          <span>
            Cursor: <code className="font-mono text-small">{cursor || "(none)"}</code>
          </span>
        </div>
        <p className="px-3.5 pt-2 pb-3 text-small text-subtle">
          Turn off your network, add/edit/delete items below, then turn it back on and hit "Sync Now" — the
          pending count will drop to 0 once they push.
        </p>
      </SettingsCard>
      <ProbeItems />
    </QueryState>
  );
}
