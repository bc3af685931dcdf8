import { Info } from "lucide-react";
import type { ReactNode } from "react";
import { WILDCARD } from "@/contract/constants/permissions";
import { useAuthStore } from "@/ui/data/authStore";
import { useSetting, useStoredSettings } from "@/ui/data/settings";
import { Icon } from "@/ui/kit/Icon";

export function useCanSeeAllTasks(): boolean {
  const { isSuperAdmin, perms } = useAuthStore();
  const { taskAccessRestriction } = useSetting("access_controls");
  const hasFullScope = perms.includes("task:view:all") || perms.includes(WILDCARD);
  return isSuperAdmin || taskAccessRestriction === "all" || hasFullScope;
}

/** Only rendered for users who can't see all tasks of the firm. */
function RestrictedAccessNote({ children }: { children: ReactNode }) {
  const canSeeAllTasks = useCanSeeAllTasks();
  // While the settings load, it is unknown whether the user can see all tasks.
  const areSettingsLoaded = useStoredSettings() !== undefined;
  if (canSeeAllTasks || !areSettingsLoaded) return null;
  return (
    <p className="flex shrink-0 items-center gap-1.5 text-small text-subtle">
      <Icon icon={Info} size={14} />
      <span>
        {children} An admin can change this in Settings → Access Controls → Task Access Restriction.
      </span>
    </p>
  );
}

/** Tells users who can't see all tasks that the lists and counts of a screen only include their own tasks. */
export const OwnTasksNote = () => (
  <RestrictedAccessNote>
    Showing only tasks you're assigned to or reviewing — not the whole firm's.
  </RestrictedAccessNote>
);

/** Tells users who can't see all tasks that the status of each service period only depends on their own tasks. */
export const OwnTasksInPeriodsNote = () => (
  <RestrictedAccessNote>
    Only tasks you're assigned to or reviewing count here. Periods that colleagues work on, or have filed, are
    shown as open.
  </RestrictedAccessNote>
);
