import { Info, Phone, Square, Video } from "lucide-react";
import { useLayoutEffect, useRef } from "react";
import type { ChatConversation, ChatParticipant } from "@/contract/chat";
import { useAuthStore } from "@/ui/data/authStore";
import { useMessages } from "@/ui/data/chat";
import { Button } from "@/ui/kit/Button";
import { ComingSoonFields } from "@/ui/kit/fields/ComingSoonFields";
import { Icon } from "@/ui/kit/Icon";
import { RoundButton } from "@/ui/kit/RoundButton";
import {
  ConversationAvatar,
  PresenceDot,
  useIsOtherParticipantOnline,
} from "@/ui/modules/chat/ConversationAvatar";
import { MessageComposer } from "@/ui/modules/chat/composer/MessageComposer";
import { useVoiceRecorder } from "@/ui/modules/chat/composer/useVoiceRecorder";
import { isConversationWithKavlo, isOneToOne, otherParticipant } from "@/ui/modules/chat/list/conversations";
import { QueryState } from "@/ui/records/QueryState";
import { groupByDay } from "./groupByDay";
import { MessageBubble } from "./MessageBubble";
import { useMarkRead } from "./useMarkRead";

interface ChatThreadViewProps {
  conversation: ChatConversation;
  /** Undefined while the details are shown. */
  onShowDetails?: () => void;
}

/** The open conversation, with its messages and the field for a new one. */
export function ChatThreadView({ conversation, onShowDetails }: ChatThreadViewProps) {
  const { id, kind, participants, title } = conversation;
  const userId = useAuthStore((store) => store.userId);
  const recorder = useVoiceRecorder();
  const isGroup = kind === "client_group";
  const mentionCandidates = isGroup
    ? participants.filter((participant) => participant.userId !== userId)
    : undefined;
  return (
    <section aria-label={title} className="flex min-w-0 flex-1 flex-col">
      <header className="flex h-16 shrink-0 items-center gap-3 border-faint border-b px-6 short:h-13 max-[1200px]:px-4">
        <ConversationAvatar conversation={conversation} size={40} />
        <div className="min-w-0 flex-1">
          <h1 className="truncate font-bold text-[15px] text-primary leading-5 tracking-[-0.01em]">
            {title}
          </h1>
          {isGroup && <Members participants={participants} />}
          {isOneToOne(conversation) && <Presence conversation={conversation} />}
        </div>
        {isOneToOne(conversation) && (
          <ComingSoonFields>
            <RoundButton icon={Phone} size={34} aria-label="Call" className="disabled:opacity-50" />
            <RoundButton icon={Video} size={34} aria-label="Video call" className="disabled:opacity-50" />
          </ComingSoonFields>
        )}
        {onShowDetails && (
          <RoundButton
            icon={Info}
            size={34}
            title="Show details"
            aria-label="Show details"
            onClick={onShowDetails}
          />
        )}
      </header>
      {/* The `key` makes each conversation start at its latest message. */}
      <Messages key={id} conversation={conversation} mentionCandidates={mentionCandidates} />
      {isConversationWithKavlo(conversation) ? (
        <footer className="shrink-0 border-faint border-t px-6 py-4 text-center text-faint short:py-2">
          <p>You can't reply here. This conversation only shows notices from Kavlo.</p>
          {recorder.recordingConversation && (
            <Button variant="danger" className="mt-2" onClick={recorder.stop}>
              <Icon icon={Square} size={14} />
              Stop recording for {recorder.recordingConversation.title}
            </Button>
          )}
        </footer>
      ) : (
        <MessageComposer
          key={`${id} composer`}
          conversation={conversation}
          taskParticipant={otherParticipant(conversation, userId)}
          mentionCandidates={mentionCandidates}
          recorder={recorder}
        />
      )}
    </section>
  );
}

function Members({ participants }: { participants: readonly ChatParticipant[] }) {
  const names = participants.map(({ displayName }) => displayName).join(", ");
  return (
    <p title={names} className="max-w-90 truncate text-small text-subtle">
      {names}
    </p>
  );
}

function Presence({ conversation }: { conversation: ChatConversation }) {
  const isOnline = useIsOtherParticipantOnline(conversation);
  if (isOnline === undefined) return null;
  return (
    <p className="flex items-center gap-1.5 text-small text-subtle">
      <PresenceDot isOnline={isOnline} size={8} />
      {isOnline ? "Online" : "Offline"}
    </p>
  );
}

interface MessagesProps {
  conversation: ChatConversation;
  mentionCandidates?: readonly ChatParticipant[];
}

function Messages({ conversation: { id, kind }, mentionCandidates }: MessagesProps) {
  const userId = useAuthStore((store) => store.userId);
  const query = useMessages(id);
  const messages = query.data?.items ?? [];
  const latestMessage = messages.at(-1);
  useMarkRead(id, latestMessage);

  const scrollArea = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls to each new message
  useLayoutEffect(() => {
    scrollArea.current!.scrollTop = 0;
  }, [latestMessage?.id]);

  return (
    // The reversed direction makes the browser start at the latest message, where `scrollTop` is 0.
    <div
      ref={scrollArea}
      role="log"
      aria-label="Messages"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: lets the arrow keys scroll the messages
      tabIndex={0}
      className="flex min-h-0 flex-1 flex-col-reverse overflow-y-auto pr-3.5 pl-6 -outline-offset-2 [scrollbar-gutter:stable] max-[1200px]:pr-1.5 max-[1200px]:pl-4"
    >
      {messages.length > 0 ? (
        <div className="mb-auto grid grid-cols-1 gap-4 pt-4 pb-6">
          {groupByDay(messages).map(({ day, messages: dayMessages }) => (
            <section key={dayMessages[0].id} className="grid grid-cols-1 gap-4">
              <h2 className="flex items-center gap-3 text-small text-subtle before:h-px before:flex-1 before:border-faint before:border-t after:h-px after:flex-1 after:border-faint after:border-t">
                {day}
              </h2>
              <ul className="grid grid-cols-1 gap-4">
                {dayMessages.map((message) => (
                  <MessageBubble
                    key={message.id}
                    message={message}
                    isOwn={message.senderId === userId}
                    mentionCandidates={mentionCandidates}
                    showSender={kind === "client_group"}
                  />
                ))}
              </ul>
            </section>
          ))}
        </div>
      ) : (
        <div className="m-auto text-center text-faint">
          <QueryState query={query} noun="messages">
            This is the very beginning of the conversation.
          </QueryState>
        </div>
      )}
    </div>
  );
}
