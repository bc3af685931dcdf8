import { BellRing, LogOut, Power, Settings, User } from "lucide-react";
import { useEffect, useState } from "react";
import { useAuthStore, usePermissions } from "@/ui/data/authStore";
import { useNotificationStore } from "@/ui/data/live/notificationStore";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from "@/ui/kit/overlays/DropdownMenu";
import { openModule, useShellStore } from "@/ui/navigation/shellStore";
import { confirmLeaveApp } from "@/ui/shell/confirmClose";

const formatOnOff = (isOn: boolean) => (isOn ? "On" : "Off");

/** The user's menu, with their profile, the settings of this device, and "Sign out". */
export function AccountMenu() {
  const { userId, userName, userInitials, logout } = useAuthStore();
  const { can, isModuleEnabled } = usePermissions();
  const { enabled: notificationsEnabled, setEnabled: setNotificationsEnabled } = useNotificationStore();
  const openView = useShellStore((store) => store.openView);
  const [opensAtLogin, setOpensAtLogin] = useState<boolean>();
  useEffect(() => {
    window.api.getOpenAtLogin().then(setOpensAtLogin);
  }, []);

  return (
    <DropdownMenu>
      <DropdownMenuTrigger>
        <button type="button" title={userName} className="relative rounded-full">
          <Initials>{userInitials}</Initials>
          <span className="sr-only">Account of {userName}</span>
          <span className="absolute -right-px bottom-0 rounded-full bg-card p-0.5">
            <span className="block size-2 rounded-full bg-green" />
          </span>
        </button>
      </DropdownMenuTrigger>
      <DropdownMenuContent width={260}>
        <div className="flex items-center gap-3 px-2.5 py-2">
          <Initials>{userInitials}</Initials>
          <p className="truncate font-semibold text-primary">{userName}</p>
        </div>
        <DropdownMenuSeparator />
        {userId && (
          <DropdownMenuItem
            icon={User}
            hue="blue"
            onSelect={() => openView({ kind: "teamDetail", employeeId: userId }, "My Profile")}
          >
            My Profile
          </DropdownMenuItem>
        )}
        <DropdownMenuItem
          icon={BellRing}
          hue="orange"
          onSelect={() => setNotificationsEnabled(!notificationsEnabled)}
        >
          Desktop notifications: {formatOnOff(notificationsEnabled)}
        </DropdownMenuItem>
        {opensAtLogin !== undefined && (
          <DropdownMenuItem
            icon={Power}
            hue="teal"
            onSelect={async () => setOpensAtLogin(await window.api.setOpenAtLogin(!opensAtLogin))}
          >
            Open at startup: {formatOnOff(opensAtLogin)}
          </DropdownMenuItem>
        )}
        {can("settings", "view") && isModuleEnabled("settings") && (
          <DropdownMenuItem icon={Settings} hue="purple" onSelect={() => openModule("settings")}>
            Settings
          </DropdownMenuItem>
        )}
        <DropdownMenuSeparator />
        <DropdownMenuItem icon={LogOut} danger shortcut="Ctrl Q" onSelect={() => confirmLeaveApp(logout)}>
          Sign out
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

const Initials = ({ children }: { children: string }) => (
  <span className="grid size-10 shrink-0 place-items-center rounded-full bg-chrome font-mono font-semibold text-base text-chrome">
    {children}
  </span>
);
