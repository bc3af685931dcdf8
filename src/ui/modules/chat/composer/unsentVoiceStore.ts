import { create } from "zustand";
import type { RendererInput } from "@/contract/registry";

export interface VoiceMessageInput extends RendererInput<"chat.uploadAttachment"> {
  durationSeconds: number;
}

export interface UnsentVoiceMessage {
  /** The id of the user who recorded the message. Other users who sign in on this computer don't see it. */
  speakerId?: string;
  input: VoiceMessageInput;
}

/** Voice messages that couldn't be sent. Each stays until the user sends it again or discards it. */
export const useUnsentVoiceStore = create<{ unsent: readonly UnsentVoiceMessage[] }>()(() => ({
  unsent: [],
}));

export const addUnsentVoiceMessage = (voiceMessage: UnsentVoiceMessage): void =>
  useUnsentVoiceStore.setState(({ unsent }) => ({ unsent: [...unsent, voiceMessage] }));

export const removeUnsentVoiceMessage = (voiceMessage: UnsentVoiceMessage): void =>
  useUnsentVoiceStore.setState(({ unsent }) => ({
    unsent: unsent.filter((other) => other !== voiceMessage),
  }));
