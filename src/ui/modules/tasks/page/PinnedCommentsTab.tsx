import { Pin, PinOff } from "lucide-react";
import { useSetTaskCommentPinned, useTaskComments } from "@/ui/data/taskComments";
import { formatDateTime24 } from "@/ui/kit/dates";
import { EmptyState } from "@/ui/kit/EmptyState";
import { IconButton } from "@/ui/kit/IconButton";
import { QueryState } from "@/ui/records/QueryState";
import { useSaving } from "@/ui/records/useSaving";

export function PinnedCommentsTab({ taskId }: { taskId: string }) {
  const query = useTaskComments(taskId);
  const pinnedComments = query.data?.filter((comment) => comment.pinned) ?? [];
  const unpin = useSaving(useSetTaskCommentPinned().mutateAsync, { errorTitle: "Could not update comment" });
  if (pinnedComments.length === 0) {
    return (
      <QueryState query={query} noun="comments">
        <EmptyState icon={Pin} title="No pinned comments yet." />
      </QueryState>
    );
  }
  return (
    <ul className="-mt-2">
      {pinnedComments.map(({ id, body, createdAt }) => (
        <li key={id} className="border-faintest border-b py-2 last:border-0">
          <header className="flex items-center justify-between">
            <time dateTime={createdAt} className="text-faint text-small">
              {formatDateTime24(createdAt)}
            </time>
            <IconButton
              icon={PinOff}
              color="brand"
              title="Unpin comment"
              disabled={unpin.isSaving}
              onClick={() => unpin.save({ id, pinned: false })}
            />
          </header>
          <p className="wrap-anywhere whitespace-pre-wrap">{body}</p>
        </li>
      ))}
    </ul>
  );
}
