import { useReadAhead } from "@/ui/data/useReadAhead";
import { TitleBar } from "@/ui/shell/TitleBar";
import { CommandPalette } from "./CommandPalette";
import { PageHeader } from "./PageHeader";
import { SidebarNav } from "./SidebarNav";
import { TopBar } from "./TopBar";
import { useChatBadge } from "./useChatBadge";
import { useShellShortcuts } from "./useShellShortcuts";
import { ViewRouter } from "./ViewRouter";

/** The workspace of a signed-in member: one screen, within the frame that leads to all others. */
export function AppShell() {
  useShellShortcuts();
  useChatBadge();
  useReadAhead();
  return (
    <div className="flex h-full flex-col">
      <TitleBar />
      <div className="flex min-h-0 flex-1">
        <SidebarNav />
        <div className="flex min-w-0 flex-1 flex-col">
          <TopBar />
          <main className="flex min-h-0 flex-1 flex-col">
            <PageHeader />
            <ViewRouter />
          </main>
        </div>
      </div>
      <CommandPalette />
    </div>
  );
}
