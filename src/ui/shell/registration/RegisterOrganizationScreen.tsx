import { type ComponentProps, useState } from "react";
import { useAuthStore } from "@/ui/data/authStore";
import { organizationsHttpSource } from "@/ui/data/organizations";
import { FormField } from "@/ui/kit/FormField";
import { Input } from "@/ui/kit/Input";
import { FormFooter, FormHeading, FormScreen } from "@/ui/shell/signIn/FormScreen";
import { OtpStep } from "@/ui/shell/signIn/OtpStep";
import { SubmitButton } from "@/ui/shell/signIn/SubmitButton";
import { useOneTimeCode } from "@/ui/shell/signIn/useOneTimeCode";

interface Details {
  firmName: string;
  name: string;
  email: string;
  mobile: string;
}

interface DetailsStepProps {
  details: Details;
  onChange: (changed: Partial<Details>) => void;
  isSending: boolean;
  onSendOtp: () => void;
}

function DetailsStep({ details, onChange, isSending, onSendOtp }: DetailsStepProps) {
  const { firmName, name, email } = details;
  const canSendOtp = firmName.trim().length > 1 && name.trim() !== "" && email.trim().length > 3;
  const field = (key: keyof Details, label: string, input: ComponentProps<typeof Input>) => (
    <FormField label={label}>
      <Input value={details[key]} onChange={(event) => onChange({ [key]: event.target.value })} {...input} />
    </FormField>
  );

  return (
    <>
      <FormHeading title="Create your organization">
        Set up your practice account to manage clients, filings, and compliance.
      </FormHeading>
      <div className="mt-6 flex flex-col gap-4 short:mt-4 short:gap-3">
        {field("firmName", "Firm Name", {
          autoFocus: true,
          autoComplete: "organization",
          placeholder: "Iyer Qureshi & Co.",
        })}
        {field("name", "Name", { autoComplete: "name", placeholder: "Ravi Iyer" })}
        {field("email", "Email", {
          type: "email",
          autoComplete: "email",
          placeholder: "ravi@iyerqureshi.example",
        })}
        {field("mobile", "Mobile Number (optional)", {
          type: "tel",
          autoComplete: "tel",
          placeholder: "+91 98765 43210",
        })}
      </div>
      <SubmitButton canSubmit={canSendOtp} isRunning={isSending} onClick={onSendOtp}>
        Verify email & continue
      </SubmitButton>
    </>
  );
}

export function RegisterOrganizationScreen({ onBackToLogin }: { onBackToLogin: () => void }) {
  const setAuthenticatedFromRegistration = useAuthStore((store) => store.setAuthenticatedFromRegistration);
  const [details, setDetails] = useState<Details>({ firmName: "", name: "", email: "", mobile: "" });
  const { email, mobile } = details;

  const code = useOneTimeCode({
    sentTo: email,
    request: () => organizationsHttpSource.registerRequestOtp({ email }),
    submit: async (challengeId, otp) => {
      const { user } = await organizationsHttpSource.registerVerify({
        ...details,
        challengeId,
        code: otp,
        mobile: mobile.trim() || undefined,
        trustDevice: true,
      });
      setAuthenticatedFromRegistration(user);
    },
    failedTitle: "Could not create organization",
  });

  return (
    <FormScreen>
      {code.challenge ? (
        <OtpStep code={code} inbox="email" changes="details" submitLabel="Create Organization" />
      ) : (
        <DetailsStep
          details={details}
          onChange={(changed) => setDetails((before) => ({ ...before, ...changed }))}
          isSending={code.isSending}
          onSendOtp={code.send}
        />
      )}
      <FormFooter question="Already have an account?" answer="Login" onClick={onBackToLogin} />
    </FormScreen>
  );
}
