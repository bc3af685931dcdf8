import { ScrollText } from "lucide-react";
import type { AuditLogEntry } from "@/contract/auditLog";
import { Avatar } from "@/ui/kit/Avatar";
import { formatDateTime24 } from "@/ui/kit/dates";
import { EmptyState } from "@/ui/kit/EmptyState";
import { personInitials } from "@/ui/kit/text";

/** Lists who did what to a record, in the order of `entries`. */
export function ActivityTimeline({ entries }: { entries: readonly AuditLogEntry[] }) {
  if (entries.length === 0) return <EmptyState icon={ScrollText} title="No activity recorded yet." />;
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll the list
    <ol tabIndex={0}>
      {entries.map(({ id, actorName, summary, action, occurredAt }) => (
        <li key={id} className="flex gap-3 border-faintest border-b py-2.5 last:border-0">
          <Avatar size={30} initials={personInitials(actorName ?? "System")} />
          <div className="wrap-anywhere min-w-0">
            <p>
              {actorName && <strong className="font-semibold text-primary">{actorName} </strong>}
              {summary ?? action}
            </p>
            <time dateTime={occurredAt} className="text-faint text-small">
              {formatDateTime24(occurredAt)}
            </time>
          </div>
        </li>
      ))}
    </ol>
  );
}
