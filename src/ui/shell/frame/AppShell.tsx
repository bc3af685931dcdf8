import { usePollingFallback } from "@/ui/data/live/usePollingFallback";
import { usePrefetchLists } from "@/ui/data/live/usePrefetchLists";
import { TitleBar } from "@/ui/shell/TitleBar";
import { CommandPalette } from "./CommandPalette";
import { SidebarNav } from "./SidebarNav";
import { SkipLink } from "./SkipLink";
import { TopBar } from "./TopBar";
import { useShellShortcuts } from "./useShellShortcuts";
import { useUnreadCountOnAppIcon } from "./useUnreadCountOnAppIcon";
import { ViewRouter } from "./ViewRouter";

/** The window of a signed-in staff member: the current screen, and the frame with the navigation around it. */
export function AppShell() {
  useShellShortcuts();
  useUnreadCountOnAppIcon();
  usePrefetchLists();
  usePollingFallback();
  return (
    <div className="flex h-full flex-col">
      <SkipLink />
      <TitleBar />
      <div className="flex min-h-0 flex-1">
        <SidebarNav />
        <div data-page className="flex min-w-0 flex-1 flex-col">
          <TopBar />
          <ViewRouter />
        </div>
      </div>
      <CommandPalette />
    </div>
  );
}
