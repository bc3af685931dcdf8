import { Paperclip } from "lucide-react";
import type { EmailMessage } from "@/contract/emailMessages";
import { cn } from "@/ui/kit/cn";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { Icon } from "@/ui/kit/Icon";
import { useToday } from "@/ui/kit/useToday";
import { formatDate } from "@/ui/modules/email/formatDate";
import { type Mark, marksOf } from "@/ui/modules/email/marks";
import { SenderAvatar } from "@/ui/modules/email/SenderAvatar";
import type { SidebarFolder } from "./folders";
import { displayPartyFor } from "./mails";

interface MessageRowProps {
  message: EmailMessage;
  folder: SidebarFolder;
  isOpen: boolean;
  onOpen: (isByKey: boolean) => void;
  onMark: Mark;
  /** Where several can be chosen at once. */
  tick?: { isTicked: boolean; onTick: (isTicked: boolean) => void };
}

export function MessageRow({ message, folder, isOpen, onOpen, onMark, tick }: MessageRowProps) {
  const { subject, snippet, sentAt, isRead, hasAttachments } = message;
  const party = displayPartyFor(message, folder);
  const title = subject || "(no subject)";
  const today = useToday();
  return (
    <li
      aria-current={isOpen || undefined}
      className={cn(
        "relative flex gap-3 border-faintest border-b px-4 py-2.5",
        isOpen ? "bg-brand-tint" : "hover:bg-tint",
      )}
    >
      {/* The whole row opens the mail, but for what lies above it or before it. */}
      <button
        type="button"
        data-opens
        aria-label={`${isRead ? "" : "Unread, "}${party}: ${title}`}
        // A press by key counts no clicks.
        onClick={({ detail }) => onOpen(detail === 0)}
        className={cn("absolute inset-0 -outline-offset-2", tick && "left-10")}
      />
      {tick && (
        <Checkbox
          aria-label={subject ? `Select ${subject}` : "Select message"}
          checked={tick.isTicked}
          onCheckedChange={tick.onTick}
          className="relative mt-2.75"
        />
      )}
      <span className="mt-1">
        <SenderAvatar name={party} size={30} />
      </span>
      <div className="min-w-0 flex-1">
        <div className={cn("flex items-baseline gap-3", !isRead && "font-bold text-primary")}>
          <span className={cn("min-w-0 flex-1 truncate", isRead && "text-secondary")}>{party}</span>
          <time dateTime={sentAt} className={cn("text-[11.5px]", isRead && "text-faint")}>
            {formatDate(sentAt, today)}
          </time>
        </div>
        <div className="flex items-center">
          {marksOf(message).map(({ name, icon, isSet, title: markTitle, look, toggled }) => (
            <button
              key={name}
              type="button"
              title={markTitle}
              aria-label={`${markTitle}: ${title}`}
              onClick={() => onMark(toggled)}
              className={cn(
                "relative -my-0.5 grid size-6 shrink-0 place-items-center rounded-full first:-ml-1.25 hover:bg-search-hover",
                isSet ? look : "text-fainter hover:text-muted",
              )}
            >
              <Icon icon={icon} size={14} />
            </button>
          ))}
          <span className={cn("min-w-0 flex-1 truncate", !isRead && "font-semibold text-primary")}>
            {title}
          </span>
          {hasAttachments && <Icon icon={Paperclip} size={13} color="faint" className="ml-2" />}
        </div>
        {snippet && <p className="truncate text-faint text-small">{snippet}</p>}
      </div>
    </li>
  );
}
