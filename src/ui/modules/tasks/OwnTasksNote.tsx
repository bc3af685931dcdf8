import { Info } from "lucide-react";
import type { ReactNode } from "react";
import { WILDCARD } from "@/contract/constants/permissions";
import { useAuthStore } from "@/ui/data/authStore";
import { useSetting, useStoredSettings } from "@/ui/data/settings";
import { Icon } from "@/ui/kit/Icon";

/** Whether the user sees every task of the firm, and not his own alone. */
export function useSeesAllTasks(): boolean {
  const { isSuperAdmin, perms } = useAuthStore();
  const { taskAccessRestriction } = useSetting("access_controls");
  const isInScope = perms.includes("task:view:all") || perms.includes(WILDCARD);
  return isSuperAdmin || taskAccessRestriction === "all" || isInScope;
}

/** Tells who sees his own tasks alone what that means for the screen. */
function OwnTasksNote({ children }: { children: ReactNode }) {
  const seesAll = useSeesAllTasks();
  // Until then nobody can say whether it is so.
  const isKnown = useStoredSettings() !== undefined;
  if (seesAll || !isKnown) return null;
  return (
    <p className="flex shrink-0 items-center gap-1.5 text-small text-subtle">
      <Icon icon={Info} size={14} />
      <span>
        {children} An admin can change this in Settings → Access Controls → Task Access Restriction.
      </span>
    </p>
  );
}

/** For lists and counts of tasks. */
export const OnlyOwnTasksNote = () => (
  <OwnTasksNote>Showing only tasks you're assigned to or reviewing — not the whole firm's.</OwnTasksNote>
);

/** For periods, whose states follow from tasks. */
export const OwnPeriodsNote = () => (
  <OwnTasksNote>
    Only tasks you're assigned to or reviewing count here: what colleagues work on, or have filed, reads as
    open.
  </OwnTasksNote>
);
