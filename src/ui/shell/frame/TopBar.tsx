import { Menu, RotateCw, Search } from "lucide-react";
import { Icon } from "@/ui/kit/Icon";
import { RoundButton } from "@/ui/kit/RoundButton";
import { useShellStore } from "@/ui/navigation/shellStore";
import { reloadWindow } from "@/ui/shell/confirmClose";
import { AccountMenu } from "./AccountMenu";
import { AppModulesNav } from "./AppModulesNav";
import { NoticesBell } from "./NoticesBell";

/** The bar above every screen. */
export function TopBar() {
  const { toggleSidebar, setPaletteOpen } = useShellStore.getState();
  return (
    <div className="@container flex h-16 shrink-0 items-center gap-3 border-faint border-b bg-card px-5 narrow:px-4 short:h-13">
      <RoundButton
        icon={Menu}
        iconSize={17}
        title="Toggle sidebar (Ctrl B)"
        aria-label="Toggle sidebar"
        onClick={toggleSidebar}
      />
      <button
        type="button"
        className="flex h-9.5 shrink-0 items-center gap-2 rounded-full bg-search px-3 text-subtle hover:bg-search-hover short:h-8.5 @min-[740px]:w-37.5 @min-[1300px]:w-55"
        onClick={() => setPaletteOpen(true)}
      >
        <Icon icon={Search} size={15} />
        Search
        <kbd className="@max-[740px]:hidden ml-auto rounded-[5px] border border-subtle bg-card px-[5px] font-medium font-mono text-faint text-micro">
          Ctrl K
        </kbd>
      </button>
      <AppModulesNav />
      <RoundButton icon={RotateCw} title="Refresh (F5)" aria-label="Refresh" onClick={reloadWindow} />
      <NoticesBell />
      <AccountMenu />
    </div>
  );
}
