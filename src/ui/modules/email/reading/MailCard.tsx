import { Forward, Reply, ReplyAll } from "lucide-react";
import type { EmailMessage } from "@/contract/emailMessages";
import type { ComposeMode } from "@/rules/email/prefill";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { useToday } from "@/ui/kit/useToday";
import { formatDate } from "@/ui/modules/email/formatDate";
import { SenderAvatar } from "@/ui/modules/email/SenderAvatar";
import { AttachmentChips } from "./AttachmentChips";
import { EmailBodyFrame } from "./EmailBodyFrame";

const REPLY_ACTIONS = [
  { mode: "reply", label: "Reply", icon: Reply },
  { mode: "replyAll", label: "Reply All", icon: ReplyAll },
  { mode: "forward", label: "Forward", icon: Forward },
] as const;

/** Scrolls to the opened message. If it was opened with the keyboard, it also gets the focus. */
function scrollToCard(card: HTMLElement | null) {
  if (card?.closest("section") === document.activeElement) card?.focus();
  card?.scrollIntoView();
}

interface MailCardProps {
  message: EmailMessage;
  /** Whether the user has opened this message of the thread. */
  isOpened: boolean;
  onWrite: (mode: ComposeMode, source: EmailMessage) => void;
}

export function MailCard({ message, isOpened, onWrite }: MailCardProps) {
  const { fromName, fromAddress, toAddresses, sentAt, bodyHtml, bodyText } = message;
  const sender = fromName || fromAddress;
  const today = useToday();
  return (
    <article
      ref={isOpened ? scrollToCard : undefined}
      tabIndex={-1}
      aria-label={sender}
      // The last message fills the height, so that it can be scrolled to the top. The focus ring is shown around the
      // avatar, because around the card it would touch the text.
      className="grid last:min-h-full content-start grid-cols-[34px_minmax(0,1fr)] gap-3 border-faint pt-5 pb-6 outline-none not-first:border-t focus-visible:[&>[data-face]]:outline-2 focus-visible:[&>[data-face]]:outline-brand focus-visible:[&>[data-face]]:outline-offset-2 short:pt-3 short:pb-4"
    >
      <SenderAvatar name={sender} size={34} />
      <header className="min-w-0">
        <div className="flex items-baseline justify-between gap-3">
          <strong title={fromAddress} className="truncate font-semibold text-primary leading-4.5">
            {sender}
          </strong>
          <time dateTime={sentAt} className="shrink-0 text-small text-subtle">
            {formatDate(sentAt, today)}
          </time>
        </div>
        {toAddresses && <p className="break-words text-small text-subtle">To: {toAddresses}</p>}
      </header>
      <div className="col-start-2 flex max-w-180 flex-col gap-3">
        {bodyHtml ? (
          <EmailBodyFrame messageId={message.id} html={bodyHtml} />
        ) : (
          <p className="whitespace-pre-wrap text-primary wrap-anywhere">{bodyText}</p>
        )}
        <AttachmentChips message={message} />
        <footer className="mt-1 flex gap-2">
          {REPLY_ACTIONS.map(({ mode, label, icon }) => (
            <Button key={mode} size="sm" onClick={() => onWrite(mode, message)}>
              <Icon icon={icon} size={13} />
              {label}
            </Button>
          ))}
        </footer>
      </div>
    </article>
  );
}
