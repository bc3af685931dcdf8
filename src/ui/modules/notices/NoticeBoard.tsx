import { ChevronUp, History, Megaphone } from "lucide-react";
import { useState } from "react";
import { usePermissions } from "@/ui/data/authStore";
import { useNotices } from "@/ui/data/notices";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { IconButton } from "@/ui/kit/IconButton";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { SectionHeader } from "@/ui/kit/SectionHeader";
import { useShortcut } from "@/ui/kit/useShortcut";
import { DeleteNoticeButton } from "@/ui/modules/notices/DeleteNoticeButton";
import { NoticeDialog } from "@/ui/modules/notices/NoticeDialog";
import { NoticeHistoryDialog } from "@/ui/modules/notices/NoticeHistoryDialog";
import { PriorityBadge } from "@/ui/modules/notices/PriorityBadge";
import { QueryState } from "@/ui/records/QueryState";

export function NoticeBoard() {
  const canPost = usePermissions().can("noticeManagement", "create");
  const query = useNotices();
  const [openDialog, setOpenDialog] = useState<"new" | "history">();
  const closeDialog = () => setOpenDialog(undefined);
  useShortcut("n", canPost && (() => setOpenDialog("new")));

  return (
    <section className="flex min-w-0 flex-col border-faint border-l enlarged:border-t enlarged:border-l-0 pt-5 pr-2.5 pl-5 narrow:pr-1.5 narrow:pl-4 short:pt-4">
      <SectionHeader
        title="Notice board"
        subtitle="Announcements for your firm"
        actions={
          <>
            <IconButton
              icon={History}
              size="icon"
              title="Notice history"
              onClick={() => setOpenDialog("history")}
            />
            <IconButton
              icon={ChevronUp}
              size="icon"
              title="Collapse notice board"
              onClick={() => showComingSoonToast("Collapse notice board")}
            />
            {canPost && (
              <Button size="sm" title="New notice (Ctrl Shift N)" onClick={() => setOpenDialog("new")}>
                + New notice
              </Button>
            )}
          </>
        }
      />
      {/* The list scrolls, so that many notices don't make the board higher than the panel beside it. */}
      {query.data?.length ? (
        <ul
          aria-label="Notices"
          // biome-ignore lint/a11y/noNoninteractiveTabindex: lets the arrow keys scroll the list
          tabIndex={0}
          className="mt-3 min-h-45.5 flex-[1_1_0] overflow-y-auto -outline-offset-2 short:min-h-40"
        >
          {query.data.map(({ id, title, priority, body, postedBy, postedAt }) => (
            <li key={id} className="border-faintest border-t py-3">
              <div className="flex items-center gap-2">
                <strong className="truncate font-semibold text-primary">{title}</strong>
                <PriorityBadge priority={priority} />
                <DeleteNoticeButton id={id} />
              </div>
              <p className="wrap-anywhere whitespace-pre-line">{body}</p>
              <p className="text-[11.5px] text-faint">
                {postedBy} · {postedAt}
              </p>
            </li>
          ))}
        </ul>
      ) : (
        <QueryState query={query} noun="notices">
          <EmptyState
            icon={Megaphone}
            title="No notices published"
            description="Announcements posted to your firm appear here for all team members."
            action={canPost && <Button onClick={() => setOpenDialog("new")}>Post the first notice</Button>}
          />
        </QueryState>
      )}
      {openDialog === "new" && <NoticeDialog onClose={closeDialog} />}
      {openDialog === "history" && <NoticeHistoryDialog onClose={closeDialog} />}
    </section>
  );
}
