import { useState } from "react";
import type { RendererOutput } from "@/contract/registry";
import { showErrorToast } from "@/ui/kit/overlays/toastStore";

export const OTP_LENGTH = 6;

interface Challenge {
  id: string;
  sentTo: string;
  /** Where the user looks for the code. */
  inbox: "email" | "mobile number";
  resendSeconds: number;
}

interface OneTimeCodeOptions {
  /** The address or number of the user, as he reads it. */
  identifier: string;
  request: () => Promise<RendererOutput<"auth.requestOtp">>;
  /** What the code is for. */
  submit: (challengeId: string, code: string) => Promise<void>;
  /** The title of the message when that fails. */
  failedTitle: string;
  /** Marks what is refused of it. */
  form?: { showFieldErrors: (error: unknown) => void };
}

/** The first code for a number goes to its owner's e-mail address, which only the server knows. */
function whereSent(identifier: string, masked: string): Pick<Challenge, "sentTo" | "inbox"> {
  const isMailed = masked.includes("@");
  return {
    sentTo: isMailed === identifier.includes("@") ? identifier : masked,
    inbox: isMailed ? "email" : "mobile number",
  };
}

/** Proves that an address is the user's: sends a code there, and takes what was typed of it. */
export function useOneTimeCode({ identifier, request, submit, failedTitle, form }: OneTimeCodeOptions) {
  const [challenge, setChallenge] = useState<Challenge>();
  const [otp, setOtp] = useState("");
  const [isSending, setIsSending] = useState(false);
  const [isSubmitting, setIsSubmitting] = useState(false);

  async function send() {
    // Each code ends the one before: a double click would send a dead one first.
    if (isSending) return;
    setIsSending(true);
    try {
      const { challengeId, resendAfterSeconds, maskedIdentifier } = await request();
      const next = {
        id: challengeId,
        resendSeconds: resendAfterSeconds,
        ...whereSent(identifier, maskedIdentifier),
      };
      // Whoever went back meanwhile is correcting the address.
      setChallenge((current) => (current === challenge ? next : current));
    } catch (failure) {
      showErrorToast("Could not send code", failure, "Please try again in a moment.");
      form?.showFieldErrors(failure);
    } finally {
      setIsSending(false);
    }
  }

  async function verify() {
    if (!challenge) return;
    setIsSubmitting(true);
    try {
      await submit(challenge.id, otp);
    } catch (failure) {
      showErrorToast(failedTitle, failure, "Check the code and try again.");
      form?.showFieldErrors(failure);
      setOtp("");
    } finally {
      setIsSubmitting(false);
    }
  }

  return {
    challenge,
    otp,
    setOtp,
    isSending,
    isSubmitting,
    send,
    verify,
    goBack: () => {
      setChallenge(undefined);
      setOtp("");
    },
  };
}
