import { useEffect, useRef, useState } from "react";
import type { ChatConversation } from "@/contract/chat";
import { useAuthStore } from "@/ui/data/authStore";
import { useUploadChatAttachment } from "@/ui/data/chat";
import { isRepeatedClick } from "@/ui/kit/doubleClicks";
import { showErrorToast, useToastStore } from "@/ui/kit/overlays/toastStore";
import { type ActiveRecording, recordVoice } from "./recordVoice";
import { addUnsentVoiceMessage, type UnsentVoiceMessage } from "./unsentVoiceStore";

type RecordingConversation = Pick<ChatConversation, "id" | "title">;

interface VoiceMessageRecording {
  recording: ActiveRecording;
  conversation: RecordingConversation;
  speakerId?: string;
}

async function finishRecording({
  recording,
  conversation,
  speakerId,
}: VoiceMessageRecording): Promise<UnsentVoiceMessage> {
  const input = {
    ...(await recording.stop()),
    conversationId: conversation.id,
    // biome-ignore lint/plugin: only makes the file name unique
    fileName: `voice-message-${Date.now()}.webm`,
    mimeType: "audio/webm",
    kind: "voice",
  } as const;
  return { speakerId, input };
}

/**
 * Records voice messages, one at a time. Each is sent to the conversation in which it was started, even if the user has
 * opened another one since.
 */
export function useVoiceRecorder() {
  const { mutateAsync: uploadAttachment } = useUploadChatAttachment();
  const [recordingConversation, setRecordingConversation] = useState<RecordingConversation>();
  const isRequestingMicrophone = useRef(false);
  const activeRecording = useRef<VoiceMessageRecording>(undefined);
  const isMounted = useRef(true);
  /** Returns the active recording, and clears it so that it's only finished once. */
  function takeActiveRecording(): VoiceMessageRecording | undefined {
    const recording = activeRecording.current;
    activeRecording.current = undefined;
    setRecordingConversation(undefined);
    return recording;
  }
  /** Ends a recording that the user hasn't stopped. Its conversation then shows it as not sent. */
  async function interruptRecording(reason: string) {
    const recording = takeActiveRecording();
    if (!recording) return;
    addUnsentVoiceMessage(await finishRecording(recording));
    useToastStore.getState().push({
      title: "Voice message not sent",
      body: `${reason} You can still send the recording in the chat with ${recording.conversation.title}.`,
      tone: "warning",
    });
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: only runs when the user leaves the chat
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
      interruptRecording("You left the chat during the recording.");
    };
  }, []);

  async function start(conversation: RecordingConversation) {
    // The browser may still be asking the user to allow the microphone after an earlier click.
    if (isRequestingMicrophone.current || isRepeatedClick()) return;
    isRequestingMicrophone.current = true;
    try {
      const recording = await recordVoice(() => interruptRecording("The microphone was disconnected."));
      if (!isMounted.current) return recording.cancel();
      const speakerId = useAuthStore.getState().userId;
      activeRecording.current = { recording, conversation, speakerId };
      setRecordingConversation(conversation);
    } catch {
      // There is no microphone, or the user hasn't allowed it. The error's own message wouldn't help.
      useToastStore
        .getState()
        .push({ title: "Microphone unavailable", body: "Check mic permissions.", tone: "danger" });
    } finally {
      isRequestingMicrophone.current = false;
    }
  }

  async function stop() {
    // The button that starts a recording is in the same place, so the second click of a double click would stop it.
    if (isRepeatedClick()) return;
    const recording = takeActiveRecording();
    if (!recording) return;
    const voiceMessage = await finishRecording(recording);
    try {
      await uploadAttachment(voiceMessage.input);
    } catch (error) {
      addUnsentVoiceMessage(voiceMessage);
      showErrorToast("Could not send voice message", error);
    }
  }

  return { recordingConversation, start, stop };
}
