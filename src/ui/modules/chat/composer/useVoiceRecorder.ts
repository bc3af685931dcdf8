import { useEffect, useRef, useState } from "react";
import type { ChatConversation } from "@/contract/chat";
import { useUploadChatAttachment } from "@/ui/data/chat";
import { tellFailure, useToastStore } from "@/ui/kit/overlays/toastStore";
import { type RunningRecording, recordVoice } from "./recordVoice";

type Addressee = Pick<ChatConversation, "id" | "title">;

/**
 * Records voice messages, one at a time. Each goes to the conversation in which it was begun, whatever is open by its
 * end. Whoever leaves the chat isn't listened to any more.
 */
export function useVoiceRecorder() {
  const { mutateAsync: upload } = useUploadChatAttachment();
  const [addressee, setAddressee] = useState<Addressee>();
  const isAsking = useRef(false);
  const running = useRef<RunningRecording>(undefined);
  const isHere = useRef(true);
  useEffect(() => {
    isHere.current = true;
    return () => {
      isHere.current = false;
      if (!running.current) return;
      running.current.cancel();
      running.current = undefined;
      useToastStore.getState().push({
        title: "Voice message not sent",
        body: "You left the chat while it was being recorded.",
        tone: "warning",
      });
    };
  }, []);

  async function start(conversation: Addressee) {
    // The user may have to allow it first, and press again meanwhile.
    if (isAsking.current) return;
    isAsking.current = true;
    try {
      const recording = await recordVoice();
      if (!isHere.current) return recording.cancel();
      running.current = recording;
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
    const recording = running.current;
    if (!recording || !addressee) return;
    running.current = undefined;
    setAddressee(undefined);
    try {
      const note = await recording.stop();
      await upload({
        ...note,
        conversationId: addressee.id,
        fileName: `voice-message-${Date.now()}.webm`,
        mimeType: "audio/webm",
        kind: "voice",
      });
    } catch (error) {
      tellFailure("Could not send voice message", error);
    }
  }

  return { addressee, start, stop };
}
