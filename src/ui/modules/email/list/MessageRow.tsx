import { Paperclip } from "lucide-react";
import type { EmailMessage } from "@/contract/emailMessages";
import { cn } from "@/ui/kit/cn";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { Icon } from "@/ui/kit/Icon";
import { useToday } from "@/ui/kit/useToday";
import { formatDate } from "@/ui/modules/email/formatDate";
import { type MarkMessage, messageMarkButtons } from "@/ui/modules/email/messageMarkButtons";
import { SenderAvatar } from "@/ui/modules/email/SenderAvatar";
import type { SidebarFolder } from "./folders";
import { displayPartyFor } from "./listedMessages";

interface MessageRowProps {
  message: EmailMessage;
  folder: SidebarFolder;
  isOpen: boolean;
  onOpen: (isByKeyboard: boolean) => void;
  onMarkMessage: MarkMessage;
  /** Set if the row has a checkbox. */
  selection?: { isSelected: boolean; onSelect: (isSelected: boolean) => void };
}

export function MessageRow({ message, folder, isOpen, onOpen, onMarkMessage, selection }: MessageRowProps) {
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
      {/* Covers the row, so that a click anywhere opens the message. The other controls are above this button. */}
      <button
        type="button"
        data-opens
        aria-label={`${isRead ? "" : "Unread, "}${party}: ${title}`}
        // `detail` is 0 if the button was triggered with the keyboard.
        onClick={({ detail }) => onOpen(detail === 0)}
        className={cn("absolute inset-0 -outline-offset-2", selection && "left-10")}
      />
      {selection && (
        <Checkbox
          aria-label={subject ? `Select ${subject}` : "Select message"}
          checked={selection.isSelected}
          onCheckedChange={selection.onSelect}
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
          {messageMarkButtons(message).map(
            ({ name, icon, isSet, title: markTitle, activeClass, toggledFlag }) => (
              <button
                key={name}
                type="button"
                title={markTitle}
                aria-label={`${markTitle}: ${title}`}
                onClick={() => onMarkMessage(toggledFlag)}
                className={cn(
                  "relative -my-0.5 grid size-6 shrink-0 place-items-center rounded-full first:-ml-1.25 hover:bg-search-hover",
                  isSet ? activeClass : "text-fainter hover:text-muted",
                )}
              >
                <Icon icon={icon} size={14} />
              </button>
            ),
          )}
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
