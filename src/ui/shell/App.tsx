import { useEffect, useState } from "react";
import type { SyncActivity } from "@/bridge/channels";
import { useAuthStore } from "@/ui/data/authStore";
import { useNotificationClicks } from "@/ui/data/live/desktopNotifications";
import { useChatEventSubscription } from "@/ui/data/live/liveEvents";
import { ConfirmLeaveDialog } from "@/ui/kit/overlays/ConfirmLeaveDialog";
import { usePendingLeave } from "@/ui/kit/overlays/confirmLeave";
import { ToastViewport } from "@/ui/kit/overlays/ToastViewport";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { pluralize } from "@/ui/kit/text";
import { confirmClose } from "./confirmClose";
import { lazyScreen } from "./lazyScreen";
import { FormScreen } from "./signIn/FormScreen";
import { LoginScreen } from "./signIn/LoginScreen";
import { UpdateBanner } from "./UpdateBanner";

const RegisterOrganizationScreen = lazyScreen(
  async () => (await import("./registration/RegisterOrganizationScreen")).RegisterOrganizationScreen,
);
const RegistrationStatusScreen = lazyScreen(
  async () => (await import("./registration/RegistrationStatusScreen")).RegistrationStatusScreen,
);
const SuperAdminDashboard = lazyScreen(
  async () => (await import("./platformAdmin/SuperAdminDashboard")).SuperAdminDashboard,
);
const AppShell = lazyScreen(async () => (await import("./frame/AppShell")).AppShell);

function tellSynced({ pushed, pulled }: SyncActivity): void {
  const parts = [
    pushed > 0 && `${pluralize(pushed, "change")} uploaded`,
    pulled > 0 && `${pluralize(pulled, "update")} received`,
  ];
  useToastStore.getState().push({ title: "Synced", body: parts.filter(Boolean).join(", "), tone: "success" });
}

/** The host ends a session on its own when the server has: nothing of the firm stays on the screen. */
function forgetEndedSession(): void {
  const { isAuthenticated, endSession } = useAuthStore.getState();
  // It also follows the user's own sign-out.
  if (!isAuthenticated) return;
  endSession();
  // A question may name what he was typing.
  usePendingLeave.setState({ leave: undefined });
  useToastStore.getState().push({
    title: "You were signed out",
    body: "Your session has ended. Please sign in again.",
    tone: "info",
  });
}

/** Chooses the screen for whoever is signed in, and listens for as long as the window lives. */
export function App() {
  useChatEventSubscription();
  useNotificationClicks();
  const [isCheckingSession, setIsCheckingSession] = useState(true);
  useEffect(() => {
    useAuthStore
      .getState()
      .restoreSession()
      .finally(() => setIsCheckingSession(false));
    const subscriptions = [
      window.api.onSessionChanged(forgetEndedSession),
      window.api.onSyncActivity(tellSynced),
    ];
    window.addEventListener("beforeunload", confirmClose);
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe();
      window.removeEventListener("beforeunload", confirmClose);
    };
  }, []);

  if (isCheckingSession) return <Connecting />;
  return (
    <>
      <Screen />
      <UpdateBanner />
      <ConfirmLeaveDialog />
      <ToastViewport />
    </>
  );
}

const BLINK_MS = 1000;

/** Nothing at first. Should the server take its time, the window can at least be moved and closed. */
function Connecting() {
  const [isSlow, setIsSlow] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setIsSlow(true), BLINK_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    isSlow && (
      <FormScreen className="items-center text-center">
        <p role="status" className="text-subtle">
          Connecting to the server…
        </p>
      </FormScreen>
    )
  );
}

function Screen() {
  const { isAuthenticated, isSuperAdmin, tenantStatus } = useAuthStore();
  // Kept here, so that whoever registered a firm and signs out finds the same screen again.
  const [signedOutScreen, setSignedOutScreen] = useState<"login" | "register">("login");

  if (!isAuthenticated) {
    return signedOutScreen === "register" ? (
      <RegisterOrganizationScreen onBackToLogin={() => setSignedOutScreen("login")} />
    ) : (
      <LoginScreen onCreateOrganization={() => setSignedOutScreen("register")} />
    );
  }
  if (isSuperAdmin) return <SuperAdminDashboard />;
  return tenantStatus === "active" ? <AppShell /> : <RegistrationStatusScreen />;
}
