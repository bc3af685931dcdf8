import { replaceEqualDeep } from "@tanstack/react-query";
import { create } from "zustand";
import type { AuthenticatedUser } from "@/contract/auth";
import type { IdentifierKind } from "@/contract/choices/auth";
import { type ModuleId, type PermissionAction, WILDCARD } from "@/contract/choices/permissions";
import type { PageInput, PageOutput } from "@/contract/registry";
import { leaveOpenTexts } from "@/ui/navigation/leftTexts";
import { useShellStore } from "@/ui/navigation/shellStore";
import { authHttpSource } from "./auth";
import { queryClient } from "./engine/queryClient";
import { allDone, isUnderWay } from "./engine/underWay";
import { useNotificationStore } from "./live/notificationStore";
import { forgetNotes, sendNotes } from "./notes";
import { usePresenceStore } from "./presenceStore";

interface Member {
  isAuthenticated: boolean;
  userId?: string;
  orgName: string;
  userName: string;
  userInitials: string;
  /** Each "module:action:scope". */
  perms: readonly string[];
  enabledModules: readonly string[];
  tenantStatus: AuthenticatedUser["tenantStatus"];
  isSuperAdmin: boolean;
  hasClientPortal: boolean;
}

interface AuthStore extends Member {
  requestOtp: (kind: IdentifierKind, identifier: string) => Promise<PageOutput<"auth.requestOtp">>;
  verifyOtp: (challengeId: string, code: string, trustDevice: boolean) => Promise<void>;
  /** Takes the profile of whoever registered a firm. */
  setAuthenticatedFromRegistration: (profile: AuthenticatedUser) => void;
  /** Asks who is signed in. Without an answer the user stays what he was. */
  restoreSession: (page?: PageInput<"auth.me">) => Promise<void>;
  /** Signs out, once what was changed has left; the server hears of it later. */
  logout: () => Promise<void>;
  /** The page's half of signing out, for a session that the host has ended. What was typed waits for the same user. */
  endSession: () => void;
}

const UNNAMED_FIRM = "Your firm";

const memberFrom = (profile: PageOutput<"auth.me">): Member => ({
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
} satisfies Partial<Member>;

/** Who is signed in, to which firm, and what he may do there. */
export const useAuthStore = create<AuthStore>()((set, get) => ({
  ...SIGNED_OUT,
  orgName: UNNAMED_FIRM,
  userName: "",
  userInitials: "",

  requestOtp: (identifierKind, identifier) => authHttpSource.requestOtp({ identifierKind, identifier }),
  verifyOtp: async (challengeId, code, trustDevice) => {
    const { user } = await authHttpSource.verifyOtp({ challengeId, code, trustDevice });
    set(memberFrom(user));
  },
  setAuthenticatedFromRegistration: (profile) => set(memberFrom(profile)),
  restoreSession: async (page = {}) => {
    const before = get().userId;
    try {
      const profile = await authHttpSource.me(page);
      // Whoever signed in or out meanwhile is not asked about.
      if (get().userId === before)
        set((known) => replaceEqualDeep(known, { ...known, ...memberFrom(profile) }));
    } catch {
      // No session, or no server and nobody known on this device: the sign-in screen says the rest.
    }
  },

  logout: async () => {
    if (isUnderWay()) await allDone();
    sendNotes();
    get().endSession();
    forgetNotes();
    useShellStore.getState().reset();
    // The host ends its session at once and tries to tell the server; neither holds the user up.
    authHttpSource.logout().catch(() => {});
  },
  endSession: () => {
    leaveOpenTexts();
    set(SIGNED_OUT);
    useShellStore.getState().setPaletteOpen(false);
    usePresenceStore.getState().reset();
    useNotificationStore.getState().requestConversation(null);
    // A load that still runs would bring its answer into the next user's cache.
    queryClient.cancelQueries();
    queryClient.clear();
    window.api.whatsapp.close();
  },
}));

useAuthStore.subscribe(({ userId }) => {
  if (!userId) return;
  const { userId: lastUser, enter } = useShellStore.getState();
  if (userId !== lastUser) forgetNotes();
  enter(userId);
});

/** What the user may do, to hide the rest. The server enforces it. */
export function usePermissions() {
  const perms = useAuthStore((store) => store.perms);
  const enabledModules = useAuthStore((store) => store.enabledModules);
  const ownId = useAuthStore((store) => store.userId);
  return {
    perms,
    enabledModules,
    /** Nobody decides about himself: on his pay, his rating, his expenses. The firm's owner may, as the only one. */
    isLeftToOthers: (memberId?: string): boolean => memberId === ownId && !perms.includes(WILDCARD),
    can: (module: ModuleId, action: PermissionAction): boolean =>
      perms.includes(WILDCARD) || perms.some((perm) => perm.startsWith(`${module}:${action}:`)),
    isModuleEnabled: (module: ModuleId): boolean => enabledModules.includes(module),
  };
}
