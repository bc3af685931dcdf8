import type { ChatConversation } from "@/contract/chat";
import { useLiveConnection } from "@/ui/data/api/liveConnection";
import { useAuthStore } from "@/ui/data/authStore";
import { usePresenceStore } from "@/ui/data/presenceStore";
import { Avatar } from "@/ui/kit/Avatar";
import { cn } from "@/ui/kit/cn";
import { conversationAvatarInitials, isWithPerson, otherParticipant } from "./list/conversations";

/** Whether the other one of two is online. Unknown without a live connection, and of a group nobody asks. */
export function useIsOtherOnline(conversation: ChatConversation): boolean | undefined {
  const userId = useAuthStore((store) => store.userId);
  const other = isWithPerson(conversation) ? otherParticipant(conversation, userId)?.userId : undefined;
  const isKnown = useLiveConnection(({ isUp }) => isUp);
  const isOnline = usePresenceStore(({ online }) => (other !== undefined && online[other]) || false);
  return isKnown ? isOnline : undefined;
}

interface ConversationFaceProps {
  conversation: ChatConversation;
  size: number;
  /** Says at a person's picture whether he is there. */
  hasDot?: boolean;
  className?: string;
}

/** A client's first letters, or those of the person one talks to. */
export function ConversationFace({ conversation, size, hasDot, className }: ConversationFaceProps) {
  const userId = useAuthStore((store) => store.userId);
  const isOnline = useIsOtherOnline(conversation);
  return (
    <span className="relative shrink-0">
      <Avatar size={size} initials={conversationAvatarInitials(conversation, userId)} className={className} />
      {hasDot && isOnline !== undefined && isWithPerson(conversation) && (
        // On the picture's edge, whatever its size.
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
