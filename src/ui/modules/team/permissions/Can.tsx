import type { ReactNode } from "react";
import type { ModuleId, PermissionAction } from "@/contract/constants/permissions";
import { usePermissions } from "@/ui/data/authStore";

interface CanProps {
  module: ModuleId;
  action: PermissionAction;
  fallback?: ReactNode;
  children: ReactNode;
}

/** Shows its children only if the user has the permission and the firm has enabled the module. */
export function Can({ module, action, fallback = null, children }: CanProps) {
  const { can, isModuleEnabled } = usePermissions();
  return can(module, action) && isModuleEnabled(module) ? children : fallback;
}
