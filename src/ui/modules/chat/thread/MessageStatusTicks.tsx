import { Check, CheckCheck } from "lucide-react";
import type { ChatMessageStatus } from "@/contract/constants/chat";
import { cn } from "@/ui/kit/cn";
import { Icon } from "@/ui/kit/Icon";
import { capitalize } from "@/ui/kit/text";

/** Whether a message was sent, delivered or read. */
export const MessageStatusTicks = ({ status }: { status: ChatMessageStatus }) => (
  <span
    role="img"
    title={capitalize(status)}
    aria-label={capitalize(status)}
    className={cn("shrink-0", status === "read" ? "text-brand" : "text-fainter")}
  >
    <Icon icon={status === "sent" ? Check : CheckCheck} size={14} />
  </span>
);
