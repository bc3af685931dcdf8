import { create } from "zustand";
import type { RendererInput } from "@/contract/registry";

/** A voice message as it is sent. */
export interface VoiceMessage extends RendererInput<"chat.uploadAttachment"> {
  durationSeconds: number;
}

export interface UnsentVoice {
  /** Who spoke it. It is nothing to others who sign in on this machine. */
  speakerId?: string;
  message: VoiceMessage;
}

/** What was spoken and didn't get through. It waits with its conversation until it is sent again or given up. */
export const useUnsentVoice = create<{ unsent: readonly UnsentVoice[] }>()(() => ({ unsent: [] }));

export const keepUnsent = (voice: UnsentVoice): void =>
  useUnsentVoice.setState(({ unsent }) => ({ unsent: [...unsent, voice] }));

export const forgetUnsent = (voice: UnsentVoice): void =>
  useUnsentVoice.setState(({ unsent }) => ({ unsent: unsent.filter((other) => other !== voice) }));
