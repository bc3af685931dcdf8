import { Archive, ArchiveRestore } from "lucide-react";
import type { ChatConversation } from "@/contract/chat";
import { useSetConversationArchived } from "@/ui/data/chat";
import { cn } from "@/ui/kit/cn";
import { RoundButton } from "@/ui/kit/RoundButton";
import { UnreadBadge } from "@/ui/kit/UnreadBadge";
import { useToday } from "@/ui/kit/useToday";
import { ConversationAvatar } from "@/ui/modules/chat/ConversationAvatar";
import { formatTimestamp, isUnread, previewText } from "./conversations";

interface ConversationRowProps {
  conversation: ChatConversation;
  isActive: boolean;
  userId?: string;
  onSelect: (id: string) => void;
}

export function ConversationRow({ conversation, isActive, userId, onSelect }: ConversationRowProps) {
  const { id, title, lastMessage, unreadCount, archived = false } = conversation;
  const { mutate: setArchived } = useSetConversationArchived();
  const hasUnreadMessages = isUnread(conversation);
  const today = useToday();
  const archiveLabel = archived ? "Unarchive" : "Archive";
  return (
    // The archive button isn't inside the row's button, because a click on it must not select the conversation.
    <div className="group relative px-2">
      <button
        type="button"
        data-opens
        aria-current={isActive || undefined}
        onClick={() => onSelect(id)}
        className={cn(
          "flex h-16 w-full items-center gap-3 rounded-tile px-3 text-left -outline-offset-2 max-[1200px]:h-13 max-[1200px]:gap-2.5 max-[1200px]:px-2",
          isActive ? "bg-brand-tint" : "group-hover:bg-search",
        )}
      >
        <ConversationAvatar
          conversation={conversation}
          size={48}
          hasPresenceDot
          className="max-[1200px]:size-9! max-[1200px]:text-base!"
        />
        <span className="min-w-0 flex-1">
          <span className="flex items-baseline gap-2">
            <span
              className={cn(
                "min-w-0 flex-1 truncate text-primary",
                hasUnreadMessages ? "font-bold" : "font-medium",
              )}
            >
              {title}
            </span>
            {lastMessage && (
              <time
                dateTime={lastMessage.createdAt}
                className={cn(
                  "shrink-0 text-[11.5px]",
                  hasUnreadMessages ? "font-bold text-primary" : "text-faint",
                )}
              >
                {formatTimestamp(lastMessage.createdAt, today)}
              </time>
            )}
          </span>
          <span className="flex items-center gap-2">
            <span
              className={cn(
                "min-w-0 flex-1 truncate text-control leading-5",
                hasUnreadMessages && "font-medium",
                isActive ? "text-brand" : hasUnreadMessages ? "text-secondary" : "text-subtle",
              )}
            >
              {lastMessage && lastMessage.senderId === userId && (
                <strong className="font-semibold">you: </strong>
              )}
              {previewText(conversation)}
            </span>
            {hasUnreadMessages && <UnreadBadge count={unreadCount} />}
          </span>
        </span>
      </button>
      <RoundButton
        icon={archived ? ArchiveRestore : Archive}
        size={28}
        iconSize={14}
        title={archiveLabel}
        aria-label={`${archiveLabel} ${title}`}
        className="absolute right-4 bottom-1.5 opacity-0 focus-visible:opacity-100 group-hover:opacity-100 max-[1200px]:right-3 max-[1200px]:bottom-1"
        onClick={() => setArchived({ conversationId: id, archived: !archived })}
      />
    </div>
  );
}
