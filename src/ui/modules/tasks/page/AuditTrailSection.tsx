import { useAuditLog } from "@/ui/data/auditLog";
import { ActivityTimeline } from "@/ui/records/ActivityTimeline";
import { QueryState } from "@/ui/records/QueryState";

/** What happened to the task, its latest 100 entries. */
export function AuditTrailSection({ taskId }: { taskId: string }) {
  const log = useAuditLog("task", taskId);
  return (
    <QueryState query={log} noun="the activity">
      <ActivityTimeline entries={log.data ?? []} />
    </QueryState>
  );
}
