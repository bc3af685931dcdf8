import { replaceEqualDeep } from "@tanstack/react-query";
import { create } from "zustand";
import type { AuthenticatedUser } from "@/contract/auth";
import type { IdentifierKind } from "@/contract/constants/auth";
import { type ModuleId, type PermissionAction, WILDCARD } from "@/contract/constants/permissions";
import type { RendererInput, RendererOutput } from "@/contract/registry";
import { useShellStore } from "@/ui/navigation/shellStore";
import { saveOpenDialogText } from "@/ui/navigation/unsavedDialogText";
import { queryClient } from "./api/queryClient";
import { hasRunningChanges, waitForRunningChanges } from "./api/runningChanges";
import { authHttpSource } from "./auth";
import { useNotificationStore } from "./live/notificationStore";
import { discardNotesDraft, saveNotesNow } from "./notes";
import { usePresenceStore } from "./presenceStore";

interface SignedInUser {
  isAuthenticated: boolean;
  userId?: string;
  orgName: string;
  userName: string;
  userInitials: string;
  /** Each permission has the form "module:action:scope". */
  perms: readonly string[];
  enabledModules: readonly string[];
  tenantStatus: AuthenticatedUser["tenantStatus"];
  isSuperAdmin: boolean;
  hasClientPortal: boolean;
}

interface AuthStore extends SignedInUser {
  requestOtp: (kind: IdentifierKind, identifier: string) => Promise<RendererOutput<"auth.requestOtp">>;
  verifyOtp: (challengeId: string, code: string, trustDevice: boolean) => Promise<void>;
  /** Signs in the user who has just registered a firm. */
  setAuthenticatedFromRegistration: (profile: AuthenticatedUser) => void;
  /** Loads the signed-in user's profile. If that fails, the state stays as it is. */
  restoreSession: (input?: RendererInput<"auth.me">) => Promise<void>;
  /** Signs out after all running changes are finished. The server is informed in the background. */
  logout: () => Promise<void>;
  /**
   * Resets the renderer after the main process has ended the session. Unsaved text is kept for the same user's
   * next sign-in.
   */
  endSession: () => void;
}

const UNNAMED_FIRM = "Your firm";

const toSignedInUser = (profile: RendererOutput<"auth.me">): SignedInUser => ({
  isAuthenticated: true,
  userId: profile.id,
  orgName: profile.orgName || UNNAMED_FIRM,
  userName: profile.displayName,
  userInitials: profile.initials,
  perms: profile.perms ?? [],
  enabledModules: profile.enabledModules ?? [],
  tenantStatus: profile.tenantStatus,
  isSuperAdmin: profile.isSuperAdmin,
  hasClientPortal: profile.hasClientPortal ?? false,
});

const SIGNED_OUT = {
  isAuthenticated: false,
  userId: undefined,
  perms: [],
  enabledModules: [],
  tenantStatus: "active",
  isSuperAdmin: false,
  hasClientPortal: false,
} satisfies Partial<SignedInUser>;

/** The signed-in user, their firm and their permissions. */
export const useAuthStore = create<AuthStore>()((set, get) => ({
  ...SIGNED_OUT,
  orgName: UNNAMED_FIRM,
  userName: "",
  userInitials: "",

  requestOtp: (identifierKind, identifier) => authHttpSource.requestOtp({ identifierKind, identifier }),
  verifyOtp: async (challengeId, code, trustDevice) => {
    const { user } = await authHttpSource.verifyOtp({ challengeId, code, trustDevice });
    set(toSignedInUser(user));
  },
  setAuthenticatedFromRegistration: (profile) => set(toSignedInUser(profile)),
  restoreSession: async (input = {}) => {
    const before = get().userId;
    try {
      const profile = await authHttpSource.me(input);
      // The answer is outdated if a user has signed in or out since the request.
      if (get().userId === before)
        set((known) => replaceEqualDeep(known, { ...known, ...toSignedInUser(profile) }));
    } catch {
      // There is no session, or the server can't be reached and no user is stored on this device. The sign-in
      // screen explains it.
    }
  },

  logout: async () => {
    if (hasRunningChanges()) await waitForRunningChanges();
    saveNotesNow();
    get().endSession();
    discardNotesDraft();
    useShellStore.getState().reset();
    // Not awaited: the main process ends the session immediately, and informs the server in the background.
    authHttpSource.logout().catch(() => {});
  },
  endSession: () => {
    saveOpenDialogText();
    set(SIGNED_OUT);
    useShellStore.getState().setPaletteOpen(false);
    usePresenceStore.getState().reset();
    useNotificationStore.getState().requestConversation(null);
    // A load that is still running would add its answer to the next user's cache.
    queryClient.cancelQueries();
    queryClient.clear();
    window.api.whatsapp.close();
  },
}));

useAuthStore.subscribe(({ userId }) => {
  if (!userId) return;
  const { userId: lastUser, startUserSession } = useShellStore.getState();
  if (userId !== lastUser) discardNotesDraft();
  startUserSession(userId);
});

/** The user's permissions, used to hide what they can't do. The server enforces them. */
export function usePermissions() {
  const perms = useAuthStore((store) => store.perms);
  const enabledModules = useAuthStore((store) => store.enabledModules);
  const ownId = useAuthStore((store) => store.userId);
  return {
    perms,
    enabledModules,
    /** Staff members can't decide on their own pay, rating or expenses. Only the firm's owner can. */
    isForbiddenSelfApproval: (memberId?: string): boolean => memberId === ownId && !perms.includes(WILDCARD),
    can: (module: ModuleId, action: PermissionAction): boolean =>
      perms.includes(WILDCARD) || perms.some((perm) => perm.startsWith(`${module}:${action}:`)),
    isModuleEnabled: (module: ModuleId): boolean => enabledModules.includes(module),
  };
}
