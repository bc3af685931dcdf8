import { useId } from "react";
import type { IdentifierKind } from "@/contract/constants/auth";
import { cn } from "@/ui/kit/cn";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { FormField } from "@/ui/kit/fields/FormField";
import { FieldContext } from "@/ui/kit/fields/field";
import { Input } from "@/ui/kit/fields/Input";
import { Select } from "@/ui/kit/fields/Select";
import { ScreenHeading } from "./StandaloneScreen";
import { SubmitButton } from "./SubmitButton";

const MODES: { mode: IdentifierKind; label: string }[] = [
  { mode: "email", label: "Email" },
  { mode: "mobile", label: "Mobile" },
];

const COUNTRY_CODES = ["+91", "+1", "+44", "+971"].map((code) => ({ value: code, label: code }));

/** What the user enters to sign in. */
export interface Credentials {
  mode: IdentifierKind;
  email: string;
  countryCode: string;
  mobile: string;
  rememberMe: boolean;
}

interface CredentialsStepProps {
  credentials: Credentials;
  onChange: (changes: Partial<Credentials>) => void;
  isSending: boolean;
  onSendOtp: () => void;
}

export function CredentialsStep({ credentials, onChange, isSending, onSendOtp }: CredentialsStepProps) {
  const { mode, email, countryCode, mobile, rememberMe } = credentials;
  const rememberId = useId();
  const canSendOtp = mode === "email" ? email.trim().length > 3 : mobile.trim().length >= 8;

  return (
    <>
      <ScreenHeading title="Welcome back">Sign in to your practice account to continue.</ScreenHeading>
      <div className="mt-6 mb-5 grid grid-cols-2 gap-1 rounded-tile bg-search p-1">
        {MODES.map((choice) => (
          <button
            key={choice.mode}
            type="button"
            aria-pressed={choice.mode === mode}
            onClick={() => onChange({ mode: choice.mode })}
            className={cn(
              "h-8 rounded-[7px] font-semibold",
              choice.mode === mode ? "bg-brand text-on-brand" : "text-muted hover:text-primary",
            )}
          >
            {choice.label}
          </button>
        ))}
      </div>
      {mode === "email" ? (
        <FormField label="Work email">
          <Input
            autoFocus
            type="email"
            autoComplete="email"
            placeholder="you@yourfirm.example"
            value={email}
            onChange={(event) => onChange({ email: event.target.value })}
          />
        </FormField>
      ) : (
        <FormField label="Mobile number">
          <div className="flex gap-2">
            <div className="w-21 shrink-0">
              {/* Without this context, the select would also get the label "Mobile number". */}
              <FieldContext value={{}}>
                <Select
                  aria-label="Country code"
                  options={COUNTRY_CODES}
                  value={countryCode}
                  onValueChange={(code) => onChange({ countryCode: code })}
                />
              </FieldContext>
            </div>
            <Input
              autoFocus
              mono
              type="tel"
              autoComplete="tel-national"
              placeholder="98765 43210"
              value={mobile}
              onChange={(event) => onChange({ mobile: event.target.value })}
            />
          </div>
        </FormField>
      )}
      <label htmlFor={rememberId} className="mt-4 flex items-center gap-2.5 self-start">
        <Checkbox
          id={rememberId}
          checked={rememberMe}
          onCheckedChange={(checked) => onChange({ rememberMe: checked })}
        />
        Keep me signed in on this device
      </label>
      <SubmitButton canSubmit={canSendOtp} isRunning={isSending} onClick={onSendOtp}>
        Send one-time password
      </SubmitButton>
    </>
  );
}
