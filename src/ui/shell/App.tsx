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
import { LoginScreen } from "./signIn/LoginScreen";
import { StandaloneScreen } from "./signIn/StandaloneScreen";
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

function showSyncToast({ pushed, pulled }: SyncActivity): void {
  const parts = [
    pushed > 0 && `${pluralize(pushed, "change")} uploaded`,
    pulled > 0 && `${pluralize(pulled, "update")} received`,
  ];
  useToastStore.getState().push({ title: "Synced", body: parts.filter(Boolean).join(", "), tone: "success" });
}

/** Removes the firm's data from the screen after the server has ended the session. */
function handleEndedSession(): void {
  const { isAuthenticated, endSession } = useAuthStore.getState();
  // The event is also sent when the user signs out.
  if (!isAuthenticated) return;
  endSession();
  // Closes the question whether to leave a form. It contains the form's name, which only the signed-in user may see.
  usePendingLeave.setState({ leave: undefined });
  useToastStore.getState().push({
    title: "You were signed out",
    body: "Your session has ended. Please sign in again.",
    tone: "info",
  });
}

/** The root component. It also handles the events that don't depend on the current screen. */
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
      window.api.onSessionChanged(handleEndedSession),
      window.api.onSyncActivity(showSyncToast),
    ];
    window.addEventListener("beforeunload", confirmClose);
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe();
      window.removeEventListener("beforeunload", confirmClose);
    };
  }, []);

  if (isCheckingSession) return <ConnectingScreen />;
  return (
    <>
      <RootScreen />
      <UpdateBanner />
      <ConfirmLeaveDialog />
      <ToastViewport />
    </>
  );
}

const CONNECTING_DELAY_MS = 1000;

/** Empty at first. If the server is slow, the user sees a message, and a title bar to move and close the window. */
function ConnectingScreen() {
  const [isSlow, setIsSlow] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setIsSlow(true), CONNECTING_DELAY_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    isSlow && (
      <StandaloneScreen className="items-center text-center">
        <p role="status" className="text-subtle">
          Connecting to the server…
        </p>
      </StandaloneScreen>
    )
  );
}

function RootScreen() {
  const { isAuthenticated, isSuperAdmin, tenantStatus } = useAuthStore();
  // Stored in the root component, where it survives the sign-in: users who have registered a firm and then sign out see
  // the registration again, not the sign-in.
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
