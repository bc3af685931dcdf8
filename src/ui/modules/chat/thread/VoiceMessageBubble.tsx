import { Pause, Play } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import type { ChatAttachment } from "@/contract/chat";
import { chatHttpSource } from "@/ui/data/chat";
import { cn } from "@/ui/kit/cn";
import { Icon } from "@/ui/kit/Icon";
import { formatDuration } from "@/ui/modules/chat/times";
import { useSaving } from "@/ui/records/useSaving";

interface VoiceMessageBubbleProps {
  attachment: ChatAttachment;
  isOwn: boolean;
}

/** Plays a voice message. The audio is loaded on the first click, and stops when the user leaves the conversation. */
export function VoiceMessageBubble({ attachment, isOwn }: VoiceMessageBubbleProps) {
  const { id, durationSeconds } = attachment;
  const [isPlaying, setIsPlaying] = useState(false);
  const audio = useRef<HTMLAudioElement>(null);
  const isMounted = useRef(true);
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
      audio.current?.pause();
    };
  }, []);

  async function loadAudio(): Promise<HTMLAudioElement> {
    const { mimeType, base64Data } = await chatHttpSource.getAttachmentFile(id);
    const loadedAudio = new Audio(`data:${mimeType};base64,${base64Data}`);
    // The state changes only when the audio really plays, because it may be damaged.
    loadedAudio.onplaying = () => setIsPlaying(true);
    // Also called at the end of the audio.
    loadedAudio.onpause = () => setIsPlaying(false);
    return loadedAudio;
  }
  const { save: toggle, isSaving: isLoading } = useSaving(
    async () => {
      if (isPlaying) return audio.current?.pause();
      audio.current ??= await loadAudio();
      if (isMounted.current) await audio.current.play();
    },
    { errorTitle: "Could not play voice message" },
  );

  const action = isPlaying ? "Pause" : "Play";
  return (
    <div
      className={cn(
        "flex w-60 max-w-full items-center gap-3 rounded-card px-3 py-2",
        isOwn ? "rounded-tr-[4px] bg-brand text-on-brand" : "rounded-tl-[4px] bg-header text-muted",
      )}
    >
      <button
        type="button"
        title={action}
        aria-label={`${action} voice message`}
        disabled={isLoading}
        onClick={() => toggle()}
        className={cn(
          "grid size-7 shrink-0 place-items-center rounded-full disabled:opacity-50",
          isOwn ? "bg-card text-brand" : "bg-brand text-on-brand",
        )}
      >
        <Icon icon={isPlaying ? Pause : Play} size={14} />
      </button>
      <span className="h-1 flex-1 rounded-full bg-current opacity-30" />
      {durationSeconds !== null && (
        <span className="font-medium font-mono text-[11.5px]">{formatDuration(durationSeconds)}</span>
      )}
    </div>
  );
}
