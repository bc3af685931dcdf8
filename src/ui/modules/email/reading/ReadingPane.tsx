import { Archive, ArchiveRestore, Mail, Trash2 } from "lucide-react";
import type { EmailMessage } from "@/contract/emailMessages";
import type { ComposeMode } from "@/rules/email/prefill";
import {
  useArchiveEmail,
  useDeleteEmail,
  type useEmailThread,
  usePermanentlyDeleteEmail,
  useRestoreEmail,
} from "@/ui/data/email";
import { cn } from "@/ui/kit/cn";
import { EmptyState } from "@/ui/kit/EmptyState";
import { RoundButton } from "@/ui/kit/RoundButton";
import { type MarkMessage, messageMarkButtons } from "@/ui/modules/email/messageMarkButtons";
import { QueryErrorState } from "@/ui/records/QueryErrorState";
import { MailCard } from "./MailCard";
import { MoveButton } from "./MoveButton";

interface ReadingPaneProps {
  message?: EmailMessage;
  threadQuery: ReturnType<typeof useEmailThread>;
  isInTrash: boolean;
  onMarkMessage: MarkMessage;
  /** Called after the message was moved or deleted. */
  onMoved: (messageId: string) => void;
  onWrite: (mode: ComposeMode, source: EmailMessage) => void;
}

export function ReadingPane({
  message,
  threadQuery,
  isInTrash,
  onMarkMessage,
  onMoved,
  onWrite,
}: ReadingPaneProps) {
  const mailboxActions = [
    {
      icon: Archive,
      title: "Archive",
      move: useArchiveEmail().mutateAsync,
      errorTitle: "Could not archive message",
    },
    {
      icon: Trash2,
      title: "Delete",
      move: useDeleteEmail().mutateAsync,
      errorTitle: "Could not delete message",
    },
  ];
  const trashActions = [
    {
      icon: ArchiveRestore,
      title: "Restore to Inbox",
      move: useRestoreEmail().mutateAsync,
      errorTitle: "Could not restore message",
    },
    {
      icon: Trash2,
      title: "Delete forever",
      move: usePermanentlyDeleteEmail().mutateAsync,
      errorTitle: "Could not permanently delete message",
    },
  ];

  if (!message) {
    return (
      <section aria-label="Message" tabIndex={-1} className="grid min-w-0 flex-1 place-items-center">
        <EmptyState
          icon={Mail}
          title="Select a message"
          description="Choose a conversation from the list to read it here."
        />
      </section>
    );
  }
  // The server may return an empty thread. Then only the opened message is shown.
  const threadMessages = threadQuery.data?.length ? threadQuery.data : [message];
  return (
    <section aria-label="Message" tabIndex={-1} className="flex min-w-0 flex-1 flex-col -outline-offset-2">
      <header className="flex h-14 shrink-0 items-center gap-1 border-faint border-b pr-4 pl-6 max-[1359px]:pl-4 short:h-11">
        <h1 className="min-w-0 flex-1 truncate font-bold text-primary text-title tracking-[-0.015em]">
          {message.subject || "(no subject)"}
        </h1>
        {messageMarkButtons(message).map(({ name, icon, isSet, title, activeClass, toggledFlag }) => (
          <RoundButton
            key={name}
            icon={icon}
            size={34}
            surface="bare"
            title={title}
            aria-label={title}
            className={cn(isSet && activeClass)}
            onClick={() => onMarkMessage(toggledFlag)}
          />
        ))}
        {(isInTrash ? trashActions : mailboxActions).map((action) => (
          <MoveButton key={action.title} {...action} messageId={message.id} onMoved={onMoved} />
        ))}
      </header>
      <div
        // Makes another message start at its top.
        key={message.id}
        className="min-h-0 flex-1 overflow-y-auto pr-3.5 pl-6 [scrollbar-gutter:stable] max-[1359px]:pl-4"
      >
        {threadQuery.data ? (
          threadMessages.map((threadMessage) => (
            <MailCard
              key={threadMessage.id}
              message={threadMessage}
              isOpened={threadMessage.id === message.id}
              onWrite={onWrite}
            />
          ))
        ) : threadQuery.error && !threadQuery.isFetching ? (
          <QueryErrorState noun="this message" error={threadQuery.error} onRetry={threadQuery.refetch} />
        ) : (
          <LoadingCard />
        )}
      </div>
    </section>
  );
}

const LoadingCard = () => (
  <div role="status" aria-label="Loading message" className="flex gap-3 pt-5 motion-safe:animate-pulse">
    <span className="size-8.5 shrink-0 rounded-full bg-search" />
    <div className="flex max-w-180 flex-1 flex-col gap-2">
      <span className="h-3 w-40 rounded-full bg-search" />
      <span className="mb-3 h-3 w-64 rounded-full bg-header" />
      {["w-full", "w-11/12", "w-full", "w-2/3"].map((width, line) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the placeholder lines never change
        <span key={line} className={cn("h-3 rounded-full bg-header", width)} />
      ))}
      <span className="mt-3 h-30 rounded-card bg-header" />
    </div>
  </div>
);
