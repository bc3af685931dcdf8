import { ChevronUp, Megaphone, Trash2 } from "lucide-react";
import { useState } from "react";
import { usePermissions } from "@/ui/data/authStore";
import { useDeleteNotice, useNotices } from "@/ui/data/notices";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { ConfirmDialog } from "@/ui/kit/ConfirmDialog";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { tellComingSoon } from "@/ui/kit/toastStore";
import { SectionHeader } from "@/ui/modules/home/SectionHeader";
import { QueryState } from "@/ui/records/QueryState";
import { useSaving } from "@/ui/records/useSaving";

const PRIORITY_VARIANT = { Urgent: "danger", Important: "warning", Normal: "neutral" } as const;

/** What the firm tells its people. */
export function NoticeBoard() {
  const { can } = usePermissions();
  const query = useNotices();
  const [leaving, setLeaving] = useState<string>();
  const remove = useSaving(useDeleteNotice().mutateAsync, { failed: "Could not delete notice" });

  return (
    <section className="min-w-0 border-faint border-l py-5 pr-2.5 pl-5 narrow:pr-1.5 narrow:pl-4 short:py-4">
      <SectionHeader
        title="Notice board"
        subtitle="Announcements for your firm"
        actions={
          <Button
            variant="ghost"
            size="icon-sm"
            aria-label="Collapse notice board"
            title="Collapse notice board"
            onClick={() => tellComingSoon("Collapse notice board")}
          >
            <Icon icon={ChevronUp} size={16} />
          </Button>
        }
      />
      {/* However many there are, the figures below stay in reach. */}
      <ul
        aria-label="Notices"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it
        tabIndex={0}
        className="mt-3 max-h-60 overflow-y-auto -outline-offset-2"
      >
        {query.data?.map(({ id, title, priority, body, postedBy, postedAt }) => (
          <li key={id} className="border-faintest border-t py-3 last:pb-0">
            <div className="flex items-center gap-2">
              <strong className="truncate font-semibold text-primary">{title}</strong>
              <Badge variant={PRIORITY_VARIANT[priority]}>{priority}</Badge>
              {can("noticeManagement", "delete") && (
                <Button
                  variant="ghost"
                  size="icon-sm"
                  className="ml-auto"
                  aria-label="Delete notice"
                  title="Delete notice"
                  onClick={() => setLeaving(id)}
                >
                  <Icon icon={Trash2} size={13} />
                </Button>
              )}
            </div>
            <p className="wrap-anywhere whitespace-pre-line">{body}</p>
            <p className="text-[11.5px] text-faint">
              {postedBy} · {postedAt}
            </p>
          </li>
        ))}
      </ul>
      {!query.data?.length && (
        <QueryState query={query} what="notices">
          <EmptyState
            icon={Megaphone}
            title="No notices published"
            description="Announcements posted to your firm appear here for all team members."
          />
        </QueryState>
      )}
      <ConfirmDialog
        open={leaving !== undefined}
        onOpenChange={() => setLeaving(undefined)}
        tone="danger"
        title="Delete notice"
        description="Are you sure you want to delete this notice? This can't be undone."
        confirmLabel="Delete"
        onConfirm={() => leaving && remove.save(leaving)}
      />
    </section>
  );
}
