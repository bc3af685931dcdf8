import { ScrollText } from "lucide-react";
import { useAuditLog } from "@/ui/data/auditLog";
import { formatDateTime } from "@/ui/kit/dates";
import { EmptyState } from "@/ui/kit/EmptyState";
import { QueryState } from "./QueryState";

interface RecordHistoryProps {
  /** The type of the record in the audit log, such as "clientPassword". */
  entityType: string;
  id: string;
}

/** Lists who has changed a record or revealed its password, latest first. */
export function RecordHistory({ entityType, id }: RecordHistoryProps) {
  const query = useAuditLog(entityType, id);
  if (!query.data?.length) {
    return (
      <QueryState query={query} noun="the activity">
        <EmptyState icon={ScrollText} title="No activity recorded yet" />
      </QueryState>
    );
  }
  return (
    <ol className="px-4 pb-4">
      {query.data.map(({ id: entryId, actorName, summary, action, occurredAt }) => (
        <li
          key={entryId}
          className="wrap-anywhere relative pb-4 pl-5 text-control before:absolute before:top-1.25 before:left-0 before:size-2.25 before:rounded-full before:border-2 before:border-input last:pb-0 not-last:after:absolute not-last:after:top-4 not-last:after:-bottom-0.75 not-last:after:left-1 not-last:after:w-px not-last:after:bg-search-hover"
        >
          {actorName && <strong className="font-semibold text-primary">{actorName} </strong>}
          {summary ?? action}
          <time dateTime={occurredAt} className="block text-[11.5px] text-faint leading-4">
            {formatDateTime(occurredAt)}
          </time>
        </li>
      ))}
    </ol>
  );
}
