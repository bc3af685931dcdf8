import { useState } from "react";
import { normalizeMobileNumber } from "@/contract/mobileNumber";
import { useAuthStore } from "@/ui/data/authStore";
import { formatMobile } from "@/ui/kit/text";
import { type Credentials, CredentialsStep } from "./CredentialsStep";
import { FormFooter, FormScreen } from "./FormScreen";
import { OtpStep } from "./OtpStep";
import { ProductPanel } from "./ProductPanel";
import { useOneTimeCode } from "./useOneTimeCode";

const NOUNS = { email: "email", mobile: "mobile number" };

export function LoginScreen({ onCreateOrganization }: { onCreateOrganization: () => void }) {
  const { requestOtp, verifyOtp } = useAuthStore();
  const [credentials, setCredentials] = useState<Credentials>({
    mode: "email",
    email: "",
    countryCode: "+91",
    mobile: "",
    rememberMe: true,
  });
  const { mode, email, countryCode, mobile, rememberMe } = credentials;
  const identifier = mode === "email" ? email : countryCode + mobile;

  const code = useOneTimeCode({
    identifier: formatMobile(normalizeMobileNumber(identifier) ?? identifier),
    request: () => requestOtp(mode, identifier),
    submit: (challengeId, otp) => verifyOtp(challengeId, otp, rememberMe),
    failedTitle: "Verification failed",
  });

  return (
    <FormScreen beside={<ProductPanel />}>
      {code.challenge ? (
        <>
          <OtpStep code={code} changes={NOUNS[mode]} submitLabel="Verify & Sign In" />
          <p className="mt-4 text-faint text-small">
            Codes expire in 10 minutes. Contact your firm administrator if you no longer have access to this{" "}
            {code.challenge.inbox}.
          </p>
        </>
      ) : (
        <CredentialsStep
          credentials={credentials}
          onChange={(changed) => setCredentials((before) => ({ ...before, ...changed }))}
          isSending={code.isSending}
          onSendOtp={code.send}
        />
      )}
      <FormFooter question="New firm?" answer="Create Organization" onClick={onCreateOrganization} />
    </FormScreen>
  );
}
