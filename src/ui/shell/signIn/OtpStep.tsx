import { type Ref, useEffect, useRef, useState } from "react";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { fieldClasses } from "@/ui/kit/fields/field";
import { FormHeading } from "./FormScreen";
import { SubmitButton } from "./SubmitButton";
import { OTP_LENGTH, type useOneTimeCode } from "./useOneTimeCode";

interface OtpStepProps {
  code: ReturnType<typeof useOneTimeCode>;
  /** What he can go back to. */
  changes: string;
  submitLabel: string;
}

/** Asks for the code that was sent. */
export function OtpStep({ code, changes, submitLabel }: OtpStepProps) {
  const { challenge, otp, setOtp, isSubmitting, send, verify, goBack } = code;
  const box = useRef<HTMLInputElement>(null);
  if (!challenge) return null;

  async function check() {
    await verify();
    // Still here, so it was refused: the next try begins in the emptied box.
    box.current?.focus();
  }

  return (
    <>
      <Button variant="link" className="-ml-3 mb-2 self-start" onClick={goBack}>
        ← Change {changes}
      </Button>
      <FormHeading title={`Check your ${challenge.inbox}`}>
        Enter the {OTP_LENGTH}-digit code sent to{" "}
        <strong className="font-semibold text-primary">{challenge.sentTo}</strong>.
      </FormHeading>
      {/* Another code starts with another wait, and in the box. */}
      <CodeBox key={challenge.id} ref={box} value={otp} onChange={setOtp} />
      <ResendLine key={`${challenge.id} wait`} seconds={challenge.resendSeconds} onResend={send} />
      <SubmitButton canSubmit={otp.length === OTP_LENGTH} isRunning={isSubmitting} onClick={check}>
        {submitLabel}
      </SubmitButton>
    </>
  );
}

interface CodeBoxProps {
  ref: Ref<HTMLInputElement>;
  value: string;
  onChange: (code: string) => void;
}

const CodeBox = ({ ref, value, onChange }: CodeBoxProps) => (
  <input
    ref={ref}
    // biome-ignore lint/a11y/noAutofocus: the user just asked for the code that goes here
    autoFocus
    aria-label="One-time code"
    inputMode="numeric"
    autoComplete="one-time-code"
    placeholder="······"
    value={value}
    // Codes are pasted with spaces and hyphens: a limit on the field itself would count these.
    onChange={(event) => onChange(event.target.value.replace(/\D/g, "").slice(0, OTP_LENGTH))}
    className={cn(fieldClasses, "mt-6 h-14 pl-[0.4em] text-center font-mono text-page! tracking-[0.4em]")}
  />
);

function ResendLine({ seconds, onResend }: { seconds: number; onResend: () => void }) {
  const [wait, setWait] = useState(seconds);
  useEffect(() => {
    const timer = setInterval(() => setWait((left) => Math.max(0, left - 1)), 1000);
    return () => clearInterval(timer);
  }, []);

  return (
    <div className="mt-2 flex items-center justify-between text-subtle">
      <span className="tabular-nums">{wait > 0 ? `Resend available in ${wait}s` : "Didn’t get a code?"}</span>
      <Button variant="link" className="-mr-3" disabled={wait > 0} onClick={onResend}>
        Resend code
      </Button>
    </div>
  );
}
