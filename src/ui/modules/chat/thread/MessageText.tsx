import type { ChatParticipant } from "@/contract/chat";
import { parseMentions } from "@/rules/chat/parseMentions";
import { cn } from "@/ui/kit/cn";

interface MessageTextProps {
  body: string;
  participants?: readonly ChatParticipant[];
  isOwn: boolean;
}

/** The text of a message, with mentions in bold. */
export const MessageText = ({ body, participants, isOwn }: MessageTextProps) => (
  <p
    className={cn(
      "wrap-anywhere w-fit max-w-full whitespace-pre-wrap rounded-card px-3 py-2",
      isOwn ? "rounded-tr-[4px] bg-brand text-on-brand" : "rounded-tl-[4px] bg-header text-primary",
    )}
  >
    {parseMentions(body, participants).map((segment, index) =>
      typeof segment === "string" ? (
        segment
      ) : (
        <strong
          // biome-ignore lint/suspicious/noArrayIndexKey: the segments keep their order
          key={index}
          className={cn(
            "rounded-[4px] px-1 font-semibold",
            isOwn ? "bg-brand-hover" : "bg-brand-tint-border text-brand-hover",
          )}
        >
          @{segment.displayName}
        </strong>
      ),
    )}
  </p>
);
