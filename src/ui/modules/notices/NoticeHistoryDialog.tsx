import { Megaphone } from "lucide-react";
import { type UiNotice, useNotices } from "@/ui/data/notices";
import { Badge } from "@/ui/kit/Badge";
import { formatDateOnly } from "@/ui/kit/dates";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Dialog } from "@/ui/kit/overlays/Dialog";
import { useToday } from "@/ui/kit/useToday";
import { QueryState } from "@/ui/records/QueryState";
import { DeleteNoticeButton } from "./DeleteNoticeButton";
import { PriorityBadge } from "./PriorityBadge";

export function NoticeHistoryDialog({ onClose }: { onClose: () => void }) {
  const query = useNotices({ history: true });
  return (
    <Dialog
      onClose={onClose}
      title="Notice history"
      subtitle="Every notice posted to your firm, including ones that have already expired."
      hasUnsavedInput={false}
    >
      <QueryState query={query} noun="notices">
        {query.data?.length === 0 ? (
          <EmptyState
            icon={Megaphone}
            title="No notices yet"
            description="Notices you post will show up here."
          />
        ) : (
          <ul
            aria-label="Notices"
            // biome-ignore lint/a11y/noNoninteractiveTabindex: lets the arrow keys scroll the list
            tabIndex={0}
            className="max-h-[60vh] divide-y divide-faint overflow-y-auto"
          >
            {query.data?.map((notice) => (
              <NoticeRow key={notice.id} notice={notice} />
            ))}
          </ul>
        )}
      </QueryState>
    </Dialog>
  );
}

function NoticeRow({ notice }: { notice: UiNotice }) {
  const { id, title, body, priority, postedBy, postedAt, expiresOn } = notice;
  const today = useToday();
  // A notice is still valid on its expiry date.
  const isExpired = expiresOn !== null && expiresOn < today;
  const expiry = expiresOn && `${isExpired ? "Expired" : "Expires"} on ${formatDateOnly(expiresOn)}`;
  return (
    <li className="py-3">
      <div className="flex min-h-7 items-center gap-2">
        <h3 className="min-w-0 font-semibold text-primary wrap-anywhere">{title}</h3>
        <PriorityBadge priority={priority} />
        {isExpired && <Badge>Expired</Badge>}
        <DeleteNoticeButton id={id} />
      </div>
      <p className="whitespace-pre-line wrap-anywhere">{body}</p>
      <p className="mt-0.5 text-faint text-small">
        {[postedBy, postedAt, expiry].filter(Boolean).join(" · ")}
      </p>
    </li>
  );
}
