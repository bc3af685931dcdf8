import { type ComponentType, useEffect, useState } from "react";
import type { ModuleId } from "@/contract/constants/permissions";
import { usePermissions } from "@/ui/data/authStore";
import { useUnreadChatCount } from "@/ui/data/chat";
import { cn } from "@/ui/kit/cn";
import { GmailIcon } from "@/ui/kit/GmailIcon";
import { Icon } from "@/ui/kit/Icon";
import { UnreadBadge } from "@/ui/kit/UnreadBadge";
import { useWheelScrollX } from "@/ui/kit/useWheelScrollX";
import { WhatsAppIcon } from "@/ui/kit/WhatsAppIcon";
import { MODULE_HUE, MODULE_META } from "@/ui/navigation/modules";
import { openModule, useShellStore } from "@/ui/navigation/shellStore";

const APP_MODULES: readonly ModuleId[] = [
  "compliance",
  "email",
  "agents",
  "chat",
  "whatsapp",
  "sprintPlanner",
  "actionCenter",
  "calendar",
  "todo",
];

const BRAND_ICONS: Partial<Record<ModuleId, ComponentType<{ className?: string }>>> = {
  email: GmailIcon,
  whatsapp: WhatsAppIcon,
};

/** The top bar's buttons for planning and communication, such as "Calendar" and "Chat". */
export function AppModulesNav() {
  const { can, isModuleEnabled } = usePermissions();
  const activeModule = useShellStore((store) => store.activeModule);
  const unread: Partial<Record<ModuleId, number>> = {
    chat: useUnreadChatCount(),
    whatsapp: useUnreadWhatsAppCount(),
  };
  const navigation = useWheelScrollX();

  const isVisible = (module: ModuleId) =>
    module !== "whatsapp" || (can("whatsapp", "view") && isModuleEnabled("whatsapp"));
  return (
    <nav
      ref={navigation}
      aria-label="Apps"
      className="@container flex min-w-0 flex-1 justify-center-safe gap-0.5 overflow-x-auto py-1 [&::-webkit-scrollbar-thumb]:border-0 [&::-webkit-scrollbar]:h-1"
    >
      {APP_MODULES.filter(isVisible).map((module) => (
        <AppButton
          key={module}
          module={module}
          unread={unread[module] ?? 0}
          isActive={module === activeModule}
        />
      ))}
    </nav>
  );
}

interface AppButtonProps {
  module: ModuleId;
  unread: number;
  isActive: boolean;
}

function AppButton({ module, unread, isActive }: AppButtonProps) {
  const { label, icon } = MODULE_META[module];
  const BrandIcon = BRAND_ICONS[module];
  return (
    <button
      type="button"
      title={label}
      aria-current={isActive ? "page" : undefined}
      className={cn(
        "relative flex h-9 shrink-0 items-center gap-[7px] rounded-tile px-2.5 @max-[900px]:px-2 font-medium text-control -outline-offset-2",
        isActive ? "bg-brand-tint text-brand" : "text-muted hover:bg-header hover:text-primary",
      )}
      onClick={() => openModule(module)}
    >
      {BrandIcon ? (
        <BrandIcon className="w-[17px]" />
      ) : (
        <Icon icon={icon} color={MODULE_HUE[module] ?? "blue"} />
      )}
      <span className={cn(!isActive && "@max-[860px]:sr-only")}>{label}</span>
      {unread > 0 && <UnreadBadge count={unread} />}
    </button>
  );
}

function useUnreadWhatsAppCount(): number {
  const [count, setCount] = useState(0);
  useEffect(() => window.api.whatsapp.onUnreadChanged(setCount), []);
  return count;
}
