import { type Ref, useEffect, useRef, useState } from "react";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { fieldClasses } from "@/ui/kit/fields/field";
import { ScreenHeading } from "./StandaloneScreen";
import { SubmitButton } from "./SubmitButton";
import { OTP_LENGTH, type useOneTimeCode } from "./useOneTimeCode";

interface OtpStepProps {
  code: ReturnType<typeof useOneTimeCode>;
  /** What the user can go back and change, such as "email". */
  previousInputNoun: string;
  submitLabel: string;
}

/** The step in which the user enters the one-time code. */
export function OtpStep({ code, previousInputNoun, submitLabel }: OtpStepProps) {
  const { challenge, otp, setOtp, isSubmitting, send, verify, goBack } = code;
  const codeInput = useRef<HTMLInputElement>(null);
  if (!challenge) return null;

  async function submit() {
    await verify();
    // If the code was accepted, this field has disappeared. Otherwise the user can enter another code.
    codeInput.current?.focus();
  }

  return (
    <>
      <Button variant="link" className="-ml-3 mb-2 self-start" onClick={goBack}>
        ← Change {previousInputNoun}
      </Button>
      <ScreenHeading title={`Check your ${challenge.inbox}`}>
        Enter the {OTP_LENGTH}-digit code sent to{" "}
        <strong className="font-semibold text-primary">{challenge.sentTo}</strong>.
      </ScreenHeading>
      {/* The keys reset both components when a new code is sent: the field gets the focus, and the countdown restarts. */}
      <CodeInput key={challenge.id} ref={codeInput} value={otp} onChange={setOtp} />
      <ResendCode key={`${challenge.id} wait`} seconds={challenge.resendSeconds} onResend={send} />
      <SubmitButton canSubmit={otp.length === OTP_LENGTH} isRunning={isSubmitting} onClick={submit}>
        {submitLabel}
      </SubmitButton>
    </>
  );
}

interface CodeInputProps {
  ref: Ref<HTMLInputElement>;
  value: string;
  onChange: (code: string) => void;
}

const CodeInput = ({ ref, value, onChange }: CodeInputProps) => (
  <input
    ref={ref}
    // biome-ignore lint/a11y/noAutofocus: the user has just requested the code
    autoFocus
    aria-label="One-time code"
    inputMode="numeric"
    autoComplete="one-time-code"
    placeholder="······"
    value={value}
    // A pasted code may contain spaces or hyphens, which `maxLength` would count.
    onChange={(event) => onChange(event.target.value.replace(/\D/g, "").slice(0, OTP_LENGTH))}
    className={cn(fieldClasses, "mt-6 h-14 pl-[0.4em] text-center font-mono text-page! tracking-[0.4em]")}
  />
);

function ResendCode({ seconds, onResend }: { seconds: number; onResend: () => void }) {
  const [secondsLeft, setSecondsLeft] = useState(seconds);
  useEffect(() => {
    const timer = setInterval(() => setSecondsLeft((current) => Math.max(0, current - 1)), 1000);
    return () => clearInterval(timer);
  }, []);

  return (
    <div className="mt-2 flex items-center justify-between text-subtle">
      <span className="tabular-nums">
        {secondsLeft > 0 ? `Resend available in ${secondsLeft}s` : "Didn’t get a code?"}
      </span>
      <Button variant="link" className="-mr-3" disabled={secondsLeft > 0} onClick={onResend}>
        Resend code
      </Button>
    </div>
  );
}
