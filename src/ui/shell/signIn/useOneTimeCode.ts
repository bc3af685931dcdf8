import { useState } from "react";
import type { RendererOutput } from "@/contract/registry";
import { showErrorToast } from "@/ui/kit/overlays/toastStore";

export const OTP_LENGTH = 6;

interface Challenge {
  id: string;
  sentTo: string;
  /** Where the user finds the code. */
  inbox: "email" | "mobile number";
  resendSeconds: number;
}

interface OneTimeCodeOptions {
  /** The user's e-mail address or mobile number, as it is shown. */
  identifier: string;
  requestCode: () => Promise<RendererOutput<"auth.requestOtp">>;
  /** Signs the user in, or registers the firm. */
  submitCode: (challengeId: string, code: string) => Promise<void>;
  /** The title of the toast if `submitCode` fails. */
  errorTitle: string;
  /** The form that shows the server's errors at its fields. */
  form?: { showFieldErrors: (error: unknown) => void };
}

/**
 * If the user has entered a mobile number, the server may send the code to their e-mail address instead, for example
 * because they haven't confirmed the number yet. It returns this address masked, such as "a•••@rao.example".
 */
function describeRecipient(
  identifier: string,
  maskedIdentifier: string,
): Pick<Challenge, "sentTo" | "inbox"> {
  const isSentByMail = maskedIdentifier.includes("@");
  return {
    sentTo: isSentByMail === identifier.includes("@") ? identifier : maskedIdentifier,
    inbox: isSentByMail ? "email" : "mobile number",
  };
}

/** Sends a one-time code to the user, and submits the code that the user enters. */
export function useOneTimeCode({
  identifier,
  requestCode,
  submitCode,
  errorTitle,
  form,
}: OneTimeCodeOptions) {
  const [challenge, setChallenge] = useState<Challenge>();
  const [otp, setOtp] = useState("");
  const [isSending, setIsSending] = useState(false);
  const [isSubmitting, setIsSubmitting] = useState(false);

  async function send() {
    // Each new code invalidates the previous one, so a double click must not send two.
    if (isSending) return;
    setIsSending(true);
    try {
      const { challengeId, resendAfterSeconds, maskedIdentifier } = await requestCode();
      const newChallenge = {
        id: challengeId,
        resendSeconds: resendAfterSeconds,
        ...describeRecipient(identifier, maskedIdentifier),
      };
      // If the user has gone back since the request, to correct the address, this step stays closed.
      setChallenge((current) => (current === challenge ? newChallenge : current));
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
      await submitCode(challenge.id, otp);
    } catch (failure) {
      showErrorToast(errorTitle, failure, "Check the code and try again.");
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
