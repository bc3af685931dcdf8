import { FileText, X } from "lucide-react";
import type { ReactNode } from "react";
import type { ChatConversation } from "@/contract/chat";
import { useAuthStore } from "@/ui/data/authStore";
import { useMessages } from "@/ui/data/chat";
import { Avatar } from "@/ui/kit/Avatar";
import { cn } from "@/ui/kit/cn";
import { Icon } from "@/ui/kit/Icon";
import { RoundButton } from "@/ui/kit/RoundButton";
import { ConversationAvatar, useIsOtherParticipantOnline } from "@/ui/modules/chat/ConversationAvatar";
import { isOneToOne } from "@/ui/modules/chat/list/conversations";
import { QueryState } from "@/ui/records/QueryState";
import { formatSize } from "@/ui/records/useStoredFiles";

/** "2 KB" for a file that `formatSize` shows as "1.5 KB". */
const formatRoundedSize = (bytes: number): string =>
  bytes < 1024 || bytes >= 1024 ** 2 ? formatSize(bytes) : `${Math.round(bytes / 1024)} KB`;

const focusElement = (button: HTMLElement | null) => button?.focus();

interface ChatInfoPanelProps {
  conversation: ChatConversation;
  /** Whether the panel covers the messages, because there is no room beside them. */
  isOverlay: boolean;
  onClose: () => void;
}

/** The participants and files of the open conversation. */
export function ChatInfoPanel({ conversation, isOverlay, onClose }: ChatInfoPanelProps) {
  const { id, kind, title, participants } = conversation;
  const userId = useAuthStore((store) => store.userId);
  const isOnline = useIsOtherParticipantOnline(conversation);
  const isGroup = kind === "client_group";
  return (
    <aside
      aria-label="Details"
      className={cn(
        "flex w-85 shrink-0 flex-col overflow-y-auto border-faint border-l max-[1200px]:w-60",
        isOverlay && "absolute inset-y-0 right-0 z-1 bg-card shadow-popover",
      )}
      onKeyDown={(event) => isOverlay && event.key === "Escape" && onClose()}
    >
      <RoundButton
        icon={X}
        size={32}
        surface="bare"
        title="Close details"
        aria-label="Close details"
        className="relative mt-4 mr-4 -mb-4 self-end"
        // Moves the focus into the panel when it opens over the messages.
        ref={isOverlay ? focusElement : undefined}
        onClick={onClose}
      />
      <div className="flex flex-col items-center px-6 pb-6 text-center">
        <ConversationAvatar
          conversation={conversation}
          size={104}
          hasPresenceDot
          className="max-[1200px]:size-16! max-[1200px]:text-[23px]!"
        />
        <h2 className="wrap-anywhere mt-4 font-bold text-[15px] text-primary tracking-[-0.01em]">{title}</h2>
        {isGroup && <p className="text-subtle">{participants.length} members</p>}
        {isOnline !== undefined && isOneToOne(conversation) && (
          <p className="text-subtle">{isOnline ? "Online" : "Offline"}</p>
        )}
      </div>
      {isGroup && (
        <Section title="Members">
          {participants.map((participant) => (
            <li key={participant.userId} className="flex min-h-11 items-center gap-3 text-primary">
              <Avatar size={32} initials={participant.initials} />
              <span className="wrap-anywhere min-w-0">
                {participant.displayName}
                {participant.userId === userId && <span className="text-subtle"> (you)</span>}
              </span>
            </li>
          ))}
        </Section>
      )}
      <SharedFiles conversationId={id} />
    </aside>
  );
}

function SharedFiles({ conversationId }: { conversationId: string }) {
  const query = useMessages(conversationId);
  const files = (query.data?.items ?? []).flatMap(({ kind, attachment, deletedAt }) =>
    kind === "attachment" && attachment && !deletedAt ? [attachment] : [],
  );
  return (
    <Section title="Files">
      {files.map(({ id, originalName, sizeBytes }) => (
        <li key={id} className="flex min-h-11 items-center gap-3 py-1 text-primary">
          <Icon icon={FileText} size={20} color="faint" />
          <span className="min-w-0">
            <span className="wrap-anywhere block leading-4.5">{originalName}</span>
            <span className="block text-[11.5px] text-subtle leading-4">{formatRoundedSize(sizeBytes)}</span>
          </span>
        </li>
      ))}
      {files.length === 0 && (
        <li className="text-faint">
          <QueryState query={query} noun="files">
            No files shared yet.
          </QueryState>
        </li>
      )}
    </Section>
  );
}

const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="border-faint border-t px-5 py-4 max-[1200px]:px-4 max-[1200px]:py-3">
    <h3 className="mb-1 font-semibold text-primary">{title}</h3>
    <ul>{children}</ul>
  </section>
);
