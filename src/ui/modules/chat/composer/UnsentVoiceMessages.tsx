import { Mic, X } from "lucide-react";
import { useAuthStore } from "@/ui/data/authStore";
import { useUploadChatAttachment } from "@/ui/data/chat";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { RoundButton } from "@/ui/kit/RoundButton";
import { formatDuration } from "@/ui/modules/chat/times";
import { useSaving } from "@/ui/records/useSaving";
import { removeUnsentVoiceMessage, type UnsentVoiceMessage, useUnsentVoiceStore } from "./unsentVoiceStore";

/** The user's voice messages in this conversation that couldn't be sent. */
export function UnsentVoiceMessages({ conversationId }: { conversationId: string }) {
  const userId = useAuthStore((store) => store.userId);
  const unsentMessages = useUnsentVoiceStore((store) => store.unsent).filter(
    ({ speakerId, input }) => speakerId === userId && input.conversationId === conversationId,
  );
  if (unsentMessages.length === 0) return null;
  return (
    <ul aria-label="Not sent" className="max-h-28 overflow-y-auto px-2 pt-2">
      {unsentMessages.map((voiceMessage) => (
        <UnsentVoiceRow key={voiceMessage.input.fileName} voiceMessage={voiceMessage} />
      ))}
    </ul>
  );
}

function UnsentVoiceRow({ voiceMessage }: { voiceMessage: UnsentVoiceMessage }) {
  const { input } = voiceMessage;
  const { mutateAsync: uploadAttachment } = useUploadChatAttachment();
  const { save: sendAgain, isSaving } = useSaving(() => uploadAttachment({ ...input, isRetry: true }), {
    errorTitle: "Could not send voice message",
    close: () => removeUnsentVoiceMessage(voiceMessage),
  });
  return (
    <li className="flex items-center gap-2 py-0.5 pl-1.5 text-secondary">
      <Icon icon={Mic} size={14} className="text-danger" />
      <span className="min-w-0 flex-1 truncate">
        Not sent: voice message, {formatDuration(input.durationSeconds)}
      </span>
      <Button size="sm" variant="link" disabled={isSaving} onClick={() => sendAgain()}>
        Send again
      </Button>
      <RoundButton
        icon={X}
        size={26}
        iconSize={14}
        surface="bare"
        title="Discard"
        aria-label="Discard voice message"
        disabled={isSaving}
        onClick={() => removeUnsentVoiceMessage(voiceMessage)}
      />
    </li>
  );
}
