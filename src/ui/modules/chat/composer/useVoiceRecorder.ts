import { useEffect, useRef, useState } from "react";
import type { ChatConversation } from "@/contract/chat";
import { useAuthStore } from "@/ui/data/authStore";
import { useUploadChatAttachment } from "@/ui/data/chat";
import { isRepeatedClick } from "@/ui/kit/doubleClicks";
import { showErrorToast, useToastStore } from "@/ui/kit/overlays/toastStore";
import { type RunningRecording, recordVoice } from "./recordVoice";
import { keepUnsent, type UnsentVoice } from "./unsentVoice";

type Addressee = Pick<ChatConversation, "id" | "title">;

interface Running {
  recording: RunningRecording;
  addressee: Addressee;
  speakerId?: string;
}

async function endOf({ recording, addressee, speakerId }: Running): Promise<UnsentVoice> {
  const message = {
    ...(await recording.stop()),
    conversationId: addressee.id,
    // biome-ignore lint/plugin: only a name
    fileName: `voice-message-${Date.now()}.webm`,
    mimeType: "audio/webm",
    kind: "voice",
  } as const;
  return { speakerId, message };
}

/**
 * Records voice messages, one at a time. Each goes to the conversation in which it was begun, whatever is open by its
 * end.
 */
export function useVoiceRecorder() {
  const { mutateAsync: upload } = useUploadChatAttachment();
  const [addressee, setAddressee] = useState<Addressee>();
  const isAsking = useRef(false);
  const running = useRef<Running>(undefined);
  const isHere = useRef(true);
  function end(): Running | undefined {
    const ended = running.current;
    running.current = undefined;
    setAddressee(undefined);
    return ended;
  }
  /** He isn't done. What he has said waits for him. */
  async function breakOff(reason: string) {
    const ended = end();
    if (!ended) return;
    keepUnsent(await endOf(ended));
    useToastStore.getState().push({
      title: "Voice message not sent",
      body: `${reason} It waits in the chat with ${ended.addressee.title}.`,
      tone: "warning",
    });
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever leaves the chat isn't listened to any more
  useEffect(() => {
    isHere.current = true;
    return () => {
      isHere.current = false;
      breakOff("You left while it was being recorded.");
    };
  }, []);

  async function start(conversation: Addressee) {
    // The user may have to allow it first, and press again meanwhile.
    if (isAsking.current || isRepeatedClick()) return;
    isAsking.current = true;
    try {
      const recording = await recordVoice(() => breakOff("The microphone was disconnected."));
      if (!isHere.current) return recording.cancel();
      const speakerId = useAuthStore.getState().userId;
      running.current = { recording, addressee: conversation, speakerId };
      setAddressee(conversation);
    } catch {
      // Whatever the reason, it is in the user's hands.
      useToastStore
        .getState()
        .push({ title: "Microphone unavailable", body: "Check mic permissions.", tone: "danger" });
    } finally {
      isAsking.current = false;
    }
  }

  async function stop() {
    // This button stands where the one to record was, and the other way round.
    if (isRepeatedClick()) return;
    const ended = end();
    if (!ended) return;
    const voice = await endOf(ended);
    try {
      await upload(voice.message);
    } catch (error) {
      keepUnsent(voice);
      showErrorToast("Could not send voice message", error);
    }
  }

  return { addressee, start, stop };
}
