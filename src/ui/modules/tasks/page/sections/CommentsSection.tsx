import { MessageSquare, Paperclip, Pin, PinOff } from "lucide-react";
import type { TaskComment } from "@/contract/taskComments";
import type { Task } from "@/contract/tasks";
import type { AssignableUser } from "@/contract/team";
import { useAuthStore } from "@/ui/data/authStore";
import { useCreateTaskComment, useSetTaskCommentPinned, useTaskComments } from "@/ui/data/taskComments";
import { useAssignableUsers } from "@/ui/data/team";
import { Avatar } from "@/ui/kit/Avatar";
import { Button } from "@/ui/kit/Button";
import { formatDateTime24 } from "@/ui/kit/dates";
import { EmptyState } from "@/ui/kit/EmptyState";
import { IconButton } from "@/ui/kit/IconButton";
import { fullName, personInitials } from "@/ui/kit/text";
import { useTaskFiles } from "@/ui/modules/tasks/useTaskFiles";
import { UnavailableRecordNote } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { useComposer } from "@/ui/records/useComposer";
import { useSavedToggle } from "@/ui/records/useSavedToggle";
import { useSaving } from "@/ui/records/useSaving";

/** The comments of staff members about a task, newest first. */
export function CommentsSection({ task }: { task: Task }) {
  const query = useTaskComments(task.id);
  const getAuthorName = useAuthorNameLookup();

  return (
    <div className="mx-auto max-w-180">
      <CommentForm taskId={task.id} />
      {query.data && query.data.length > 0 ? (
        <ul className="mt-5 grid gap-5 short:mt-3 short:gap-3">
          {query.data.map((comment) => (
            <Comment key={comment.id} comment={comment} author={getAuthorName(comment.authorId)} />
          ))}
        </ul>
      ) : (
        <QueryState query={query} noun="comments">
          <EmptyState
            icon={MessageSquare}
            title="No comments yet"
            description="Be the first to start the conversation"
          />
        </QueryState>
      )}
    </div>
  );
}

function useAuthorNameLookup() {
  const { userId, userName } = useAuthStore();
  const { data: staff = [] } = useAssignableUsers();
  const names = new Map(staff.map((member: AssignableUser) => [member.id, fullName(member)]));
  return (id: string) => (id === userId ? userName || "You" : names.get(id) || "Team member");
}

function CommentForm({ taskId }: { taskId: string }) {
  const { text, setText, body, unavailableReason, removeSent } = useComposer(`task ${taskId} comment`);
  const fileActions = useTaskFiles(taskId);
  const { save, isSaving } = useSaving(useCreateTaskComment(taskId).mutateAsync, {
    errorTitle: "Could not post comment",
    close: removeSent,
  });

  return (
    <form
      className="rounded-control border border-transparent bg-search shadow-field has-[textarea:focus-visible]:border-brand has-[textarea:focus-visible]:bg-card has-[textarea:focus-visible]:shadow-focus"
      onSubmit={(event) => {
        event.preventDefault();
        save(body);
      }}
    >
      <textarea
        aria-label="Write a comment"
        placeholder="Write a comment"
        rows={3}
        value={text}
        onChange={(event) => setText(event.target.value)}
        className="block w-full resize-none bg-transparent px-[11px] pt-2 text-primary outline-none"
      />
      <div className="flex items-center justify-between gap-2 px-2 pb-2">
        <IconButton
          icon={Paperclip}
          title="Attach file"
          disabled={fileActions.isAdding}
          onClick={fileActions.add}
        />
        {unavailableReason && <UnavailableRecordNote reason={unavailableReason} />}
        <Button
          type="submit"
          size="sm"
          className="bg-search-hover!"
          disabled={!body || isSaving || !!unavailableReason}
        >
          Send
        </Button>
      </div>
    </form>
  );
}

function Comment({ comment, author }: { comment: TaskComment; author: string }) {
  const { id, body, createdAt } = comment;
  const setPinned = useSetTaskCommentPinned().mutateAsync;
  const pinToggle = useSavedToggle(comment.pinned, (pinned) => setPinned({ id, pinned }), {
    errorTitle: "Could not update comment",
  });
  return (
    <li className="flex gap-3 [contain-intrinsic-height:auto_46px] [content-visibility:auto]">
      <Avatar initials={personInitials(author)} />
      <div className="min-w-0 flex-1">
        <header className="flex items-center gap-2">
          <strong className="truncate font-semibold text-primary">{author}</strong>
          <time dateTime={createdAt} className="shrink-0 text-faint text-small">
            {formatDateTime24(createdAt)}
          </time>
          <IconButton
            icon={pinToggle.isOn ? PinOff : Pin}
            color={pinToggle.isOn ? "brand" : "faint"}
            className="ml-auto"
            title={pinToggle.isOn ? "Unpin comment" : "Pin comment"}
            disabled={pinToggle.isSaving}
            onClick={pinToggle.toggle}
          />
        </header>
        <p className="wrap-anywhere whitespace-pre-wrap">{body}</p>
      </div>
    </li>
  );
}
