import { useAuditLog } from "@/ui/data/auditLog";
import { ActivityTimeline } from "@/ui/records/ActivityTimeline";
import { QueryState } from "@/ui/records/QueryState";

/** The latest 100 entries of the audit log about a task. */
export function AuditTrailSection({ taskId }: { taskId: string }) {
  const query = useAuditLog("task", taskId);
  return (
    <QueryState query={query} noun="the activity">
      <ActivityTimeline entries={query.data ?? []} />
    </QueryState>
  );
}
