import type { ChatConversation } from "@/contract/chat";
import { useLiveConnection } from "@/ui/data/api/liveConnection";
import { useAuthStore } from "@/ui/data/authStore";
import { usePresenceStore } from "@/ui/data/presenceStore";
import { Avatar } from "@/ui/kit/Avatar";
import { cn } from "@/ui/kit/cn";
import { conversationAvatarInitials, isOneToOne, otherParticipant } from "./list/conversations";

/** Whether the other participant of a one-to-one conversation is online. Undefined without a live connection. */
export function useIsOtherParticipantOnline(conversation: ChatConversation): boolean | undefined {
  const userId = useAuthStore((store) => store.userId);
  const otherUserId = isOneToOne(conversation) ? otherParticipant(conversation, userId)?.userId : undefined;
  const isConnected = useLiveConnection(({ isUp }) => isUp);
  const isOnline = usePresenceStore(
    ({ online }) => (otherUserId !== undefined && online[otherUserId]) || false,
  );
  return isConnected ? isOnline : undefined;
}

interface ConversationAvatarProps {
  conversation: ChatConversation;
  size: number;
  /** Shows whether the other participant is online. */
  hasPresenceDot?: boolean;
  className?: string;
}

/** Shows the initials of the client or of the other participant. */
export function ConversationAvatar({
  conversation,
  size,
  hasPresenceDot,
  className,
}: ConversationAvatarProps) {
  const userId = useAuthStore((store) => store.userId);
  const isOnline = useIsOtherParticipantOnline(conversation);
  return (
    <span className="relative shrink-0">
      <Avatar size={size} initials={conversationAvatarInitials(conversation, userId)} className={className} />
      {hasPresenceDot && isOnline !== undefined && isOneToOne(conversation) && (
        // Centred on the avatar's edge: at 45°, the edge of a circle is 14.6% of its width away from the corner.
        <span className="absolute right-[calc(14.6%-7px)] bottom-[calc(14.6%-7px)] rounded-full bg-tint p-0.5">
          <PresenceDot isOnline={isOnline} size={10} />
        </span>
      )}
    </span>
  );
}

export const PresenceDot = ({ isOnline, size }: { isOnline: boolean; size: number }) => (
  <span
    title={isOnline ? "Online" : "Offline"}
    className={cn("block rounded-full", isOnline ? "bg-green" : "bg-current text-ghost")}
    style={{ width: size, height: size }}
  />
);
