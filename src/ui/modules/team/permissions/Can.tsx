import type { ReactNode } from "react";
import type { ModuleId, PermissionAction } from "@/contract/constants/permissions";
import { usePermissions } from "@/ui/data/authStore";

interface CanProps {
  module: ModuleId;
  action: PermissionAction;
  fallback?: ReactNode;
  children: ReactNode;
}

/** Shows what only those may use who have the right, in a firm that uses the module. */
export function Can({ module, action, fallback = null, children }: CanProps) {
  const { can, isModuleEnabled } = usePermissions();
  return can(module, action) && isModuleEnabled(module) ? children : fallback;
}
