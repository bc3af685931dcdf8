import { Trash2 } from "lucide-react";
import type { ChatMessage, ChatParticipant } from "@/contract/chat";
import { useAuthStore } from "@/ui/data/authStore";
import { useDeleteChatMessage } from "@/ui/data/chat";
import { Avatar } from "@/ui/kit/Avatar";
import { cn } from "@/ui/kit/cn";
import { RoundButton } from "@/ui/kit/RoundButton";
import { personInitials } from "@/ui/kit/text";
import { formatTime } from "@/ui/modules/chat/times";
import { useSaving } from "@/ui/records/useSaving";
import { AttachmentBubble } from "./AttachmentBubble";
import { MessageStatusTicks } from "./MessageStatusTicks";
import { MessageText } from "./MessageText";
import { ServiceRequestCard } from "./ServiceRequestCard";
import { TaskStatusCard } from "./TaskStatusCard";
import { VoiceMessageBubble } from "./VoiceMessageBubble";

interface MessageBubbleProps {
  message: ChatMessage;
  isOwn: boolean;
  mentionCandidates?: readonly ChatParticipant[];
  /** Whether to show who sent the message, as in groups. */
  showSender?: boolean;
}

/** A message with its task cards. The user's own messages are on the right. */
export function MessageBubble({ message, isOwn, mentionCandidates, showSender = false }: MessageBubbleProps) {
  const { senderDisplayName, createdAt, deletedAt, status, task, tasks = [], serviceRequest } = message;
  const ownInitials = useAuthStore((store) => store.userInitials);
  const isDeleted = deletedAt !== null;
  const isWide = !isDeleted && (!!task || tasks.length > 0 || !!serviceRequest);
  return (
    <li className={cn("group flex gap-2", isOwn && "flex-row-reverse")}>
      {showSender && <Avatar size={20} initials={isOwn ? ownInitials : personInitials(senderDisplayName)} />}
      <div
        className={cn(
          "relative flex min-w-0 flex-col gap-1",
          // The margin leaves room for the delete button, even in a narrow window.
          isOwn ? "ml-9 items-end" : "items-start",
          isWide ? "w-full max-w-112" : "max-w-[min(60%,20rem)]",
        )}
      >
        <header className="flex h-5 max-w-full items-center gap-1.5">
          {showSender && !isOwn && <SenderName>{senderDisplayName}</SenderName>}
          <time dateTime={createdAt} className="shrink-0 text-[11.5px] text-faint">
            {formatTime(createdAt)}
          </time>
          {isOwn && !isDeleted && <MessageStatusTicks status={status} />}
          {showSender && isOwn && <SenderName>You</SenderName>}
        </header>
        {isDeleted ? (
          <p className="rounded-card bg-header px-3 py-2 text-faint italic">This message was deleted</p>
        ) : (
          <>
            {serviceRequest && (
              <ServiceRequestCard message={message} serviceName={serviceRequest.serviceName} />
            )}
            <MessageContent message={message} isOwn={isOwn} participants={mentionCandidates} />
            {task && <TaskStatusCard task={task} />}
            {tasks.map((taskTag) => (
              <TaskStatusCard key={taskTag.id} task={taskTag} />
            ))}
            {isOwn && <DeleteButton message={message} />}
          </>
        )}
      </div>
    </li>
  );
}

const SenderName = ({ children }: { children: string }) => (
  <strong className="min-w-0 truncate font-semibold text-control text-primary">{children}</strong>
);

interface MessageContentProps {
  message: ChatMessage;
  isOwn: boolean;
  participants?: readonly ChatParticipant[];
}

function MessageContent({ message: { kind, attachment, body }, isOwn, participants }: MessageContentProps) {
  if (kind === "voice" && attachment) return <VoiceMessageBubble attachment={attachment} isOwn={isOwn} />;
  if (kind === "attachment" && attachment) return <AttachmentBubble attachment={attachment} isOwn={isOwn} />;
  return body && <MessageText body={body} participants={participants} isOwn={isOwn} />;
}

function DeleteButton({ message: { id, conversationId } }: { message: ChatMessage }) {
  const { save: deleteMessage } = useSaving(useDeleteChatMessage(conversationId).mutateAsync, {
    errorTitle: "Could not delete message",
  });
  return (
    <RoundButton
      icon={Trash2}
      size={28}
      iconSize={14}
      surface="bare"
      title="Delete message"
      aria-label="Delete message"
      className="absolute top-7 right-full mr-2 opacity-0 hover:bg-danger-tint! hover:text-danger! focus-visible:opacity-100 group-hover:opacity-100"
      onClick={() => deleteMessage(id)}
    />
  );
}
