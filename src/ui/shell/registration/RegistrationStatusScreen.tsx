import { useEffect } from "react";
import type { TenantApprovalStatus } from "@/contract/constants/auth";
import { useAuthStore } from "@/ui/data/authStore";
import { Button } from "@/ui/kit/Button";
import { ScreenHeading, StandaloneScreen } from "@/ui/shell/signIn/StandaloneScreen";

const PENDING_COPY = {
  title: "Registration pending approval",
  body: "A Super Admin needs to review and approve your firm before you can sign in. This page updates automatically — no need to refresh.",
};

const COPY: Partial<Record<TenantApprovalStatus, typeof PENDING_COPY>> = {
  rejected: {
    title: "Registration was not approved",
    body: "Your firm's registration was reviewed and rejected. Contact support if you believe this is a mistake.",
  },
  suspended: {
    title: "Account suspended",
    body: "Your firm's access has been suspended. Contact support for more information.",
  },
};

const POLL_INTERVAL_MS = 25_000;

/** Shown to users whose firm isn't approved or is suspended. The app opens when the firm becomes active. */
export function RegistrationStatusScreen() {
  const { userName, orgName, tenantStatus, restoreSession, logout } = useAuthStore();
  useEffect(() => {
    const timer = setInterval(restoreSession, POLL_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [restoreSession]);

  const { title, body } = COPY[tenantStatus] ?? PENDING_COPY;
  return (
    <StandaloneScreen className="items-center text-center">
      <ScreenHeading title={title}>
        Hi {userName}, this is regarding <strong className="font-semibold text-primary">{orgName}</strong>.{" "}
        {body}
      </ScreenHeading>
      <Button size="lg" className="mt-6 w-full" onClick={logout}>
        Log out
      </Button>
    </StandaloneScreen>
  );
}
