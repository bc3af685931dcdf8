import { useAuthStore } from "@/ui/data/authStore";
import { organizationsHttpSource } from "@/ui/data/organizations";
import { fieldsFor, type ValuesOf } from "@/ui/records/fieldsFor";
import { TextField } from "@/ui/records/RecordFields";
import { type FormOf, useRecordForm } from "@/ui/records/useRecordForm";
import { OtpStep } from "@/ui/shell/signIn/OtpStep";
import { ScreenFooter, ScreenHeading, StandaloneScreen } from "@/ui/shell/signIn/StandaloneScreen";
import { SubmitButton } from "@/ui/shell/signIn/SubmitButton";
import { useOneTimeCode } from "@/ui/shell/signIn/useOneTimeCode";

const detailFields = fieldsFor<"organizations.registerVerify">()({
  firmName: "",
  name: "",
  email: "",
  mobile: "",
});

interface DetailsStepProps {
  form: FormOf<ValuesOf<typeof detailFields>>;
  isSending: boolean;
  onSendOtp: () => void;
}

function DetailsStep({ form, isSending, onSendOtp }: DetailsStepProps) {
  const { firmName, name, email } = form.values;
  const canSendOtp = firmName.trim().length > 1 && name.trim() !== "" && email.trim().length > 3;

  return (
    <>
      <ScreenHeading title="Create your organization">
        Set up your practice account to manage clients, filings, and compliance.
      </ScreenHeading>
      <div className="mt-6 flex flex-col gap-4 short:mt-4 short:gap-3">
        <TextField
          form={form}
          name="firmName"
          label="Firm Name"
          autoFocus
          autoComplete="organization"
          placeholder="Iyer Qureshi & Co."
        />
        <TextField form={form} name="name" label="Name" autoComplete="name" placeholder="Ravi Iyer" />
        <TextField
          form={form}
          name="email"
          label="Email"
          type="email"
          autoComplete="email"
          placeholder="ravi@iyerqureshi.example"
        />
        <TextField
          form={form}
          name="mobile"
          label="Mobile Number (optional)"
          type="tel"
          autoComplete="tel"
          placeholder="+91 98765 43210"
        />
      </div>
      <SubmitButton canSubmit={canSendOtp} isRunning={isSending} onClick={onSendOtp}>
        Verify email & continue
      </SubmitButton>
    </>
  );
}

export function RegisterOrganizationScreen({ onBackToLogin }: { onBackToLogin: () => void }) {
  const setAuthenticatedFromRegistration = useAuthStore((store) => store.setAuthenticatedFromRegistration);
  const form = useRecordForm(detailFields);
  const details = form.filledValues();

  const code = useOneTimeCode({
    identifier: details.email,
    requestCode: () => organizationsHttpSource.registerRequestOtp({ email: details.email }),
    submitCode: async (challengeId, otp) => {
      const { user } = await organizationsHttpSource.registerVerify({
        ...details,
        challengeId,
        code: otp,
        trustDevice: true,
      });
      setAuthenticatedFromRegistration(user);
    },
    errorTitle: "Could not create organization",
    form,
  });

  return (
    <StandaloneScreen>
      {code.challenge ? (
        <OtpStep code={code} previousInputNoun="details" submitLabel="Create Organization" />
      ) : (
        <DetailsStep form={form} isSending={code.isSending} onSendOtp={code.send} />
      )}
      <ScreenFooter question="Already have an account?" linkText="Login" onClick={onBackToLogin} />
    </StandaloneScreen>
  );
}
