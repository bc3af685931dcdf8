import { useState } from "react";
import { normalizeMobileNumber } from "@/contract/mobileNumber";
import { useAuthStore } from "@/ui/data/authStore";
import { formatMobile } from "@/ui/kit/text";
import { type Credentials, CredentialsStep } from "./CredentialsStep";
import { OtpStep } from "./OtpStep";
import { ProductPanel } from "./ProductPanel";
import { ScreenFooter, StandaloneScreen } from "./StandaloneScreen";
import { useOneTimeCode } from "./useOneTimeCode";

const IDENTIFIER_NOUNS = { email: "email", mobile: "mobile number" };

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
    requestCode: () => requestOtp(mode, identifier),
    submitCode: (challengeId, otp) => verifyOtp(challengeId, otp, rememberMe),
    errorTitle: "Verification failed",
  });

  return (
    <StandaloneScreen sidePanel={<ProductPanel />}>
      {code.challenge ? (
        <>
          <OtpStep code={code} previousInputNoun={IDENTIFIER_NOUNS[mode]} submitLabel="Verify & Sign In" />
          <p className="mt-4 text-faint text-small">
            Codes expire in 10 minutes. Contact your firm administrator if you no longer have access to this{" "}
            {code.challenge.inbox}.
          </p>
        </>
      ) : (
        <CredentialsStep
          credentials={credentials}
          onChange={(changes) => setCredentials((current) => ({ ...current, ...changes }))}
          isSending={code.isSending}
          onSendOtp={code.send}
        />
      )}
      <ScreenFooter question="New firm?" linkText="Create Organization" onClick={onCreateOrganization} />
    </StandaloneScreen>
  );
}
