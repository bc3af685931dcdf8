import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from "@/ui/kit/overlays/DropdownMenu";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { useShellStore } from "@/ui/navigation/shellStore";
import { refreshAll } from "./refreshAll";

interface MenuEntry {
  label: string;
  /** Only shown in the menu. `useShellShortcuts` or the operating system handles the keys. */
  shortcut?: string;
  run: () => void;
}

const MENUS: { label: string; entries: MenuEntry[] }[] = [
  {
    label: "File",
    entries: [{ label: "Exit", shortcut: "Alt F4", run: () => window.api.window.close() }],
  },
  {
    label: "View",
    entries: [
      {
        label: "Toggle Sidebar",
        shortcut: "Ctrl B",
        run: () => useShellStore.getState().toggleSidebar(),
      },
      {
        label: "Command Palette",
        shortcut: "Ctrl K",
        run: () => useShellStore.getState().setPaletteOpen(true),
      },
      { label: "Refresh", shortcut: "F5", run: refreshAll },
      { label: "Zoom In", shortcut: "Ctrl +", run: () => window.api.view.zoomIn() },
      { label: "Zoom Out", shortcut: "Ctrl -", run: () => window.api.view.zoomOut() },
      { label: "Reset Zoom", shortcut: "Ctrl 0", run: () => window.api.view.resetZoom() },
    ],
  },
  {
    label: "Tools",
    entries: [
      {
        label: "Activity Log",
        run: () => useShellStore.getState().openView({ kind: "activityLog" }, "Activity Log"),
      },
    ],
  },
  {
    label: "Help",
    entries: [
      { label: "Check for Updates", run: checkForUpdates },
      { label: "About Kavlo by Quenwick", run: showVersionToast },
    ],
  },
];

let unsubscribeLastCheck = () => {};

/** Shows in toasts whether there is an update. `UpdateBanner` reports finished downloads and errors. */
function checkForUpdates(): void {
  const { push } = useToastStore.getState();
  push({ title: "Checking for updates…", tone: "info" });
  unsubscribeLastCheck();
  unsubscribeLastCheck = window.api.onUpdateEvent((event) => {
    if (event.kind === "checking") return;
    unsubscribeLastCheck();
    if (event.kind === "not-available") push({ title: "You're up to date", tone: "success" });
    if (event.kind === "available")
      push({ title: `Update available — v${event.version}`, body: "Downloading…", tone: "info" });
  });
  window.api.checkForUpdatesNow();
}

async function showVersionToast(): Promise<void> {
  const version = await window.api.getAppVersion();
  useToastStore.getState().push({ title: "Kavlo by Quenwick", body: `Version ${version}`, tone: "info" });
}

export const AppMenuBar = () => (
  <nav aria-label="Menus" className="flex">
    {MENUS.map(({ label, entries }) => (
      <DropdownMenu key={label}>
        <DropdownMenuTrigger>
          <button
            type="button"
            className="h-6.5 rounded-[6px] px-2.5 hover:bg-chrome-hover hover:text-chrome data-[state=open]:bg-chrome-hover data-[state=open]:text-chrome"
          >
            {label}
          </button>
        </DropdownMenuTrigger>
        <DropdownMenuContent align="start" width={260}>
          <DropdownMenuLabel>{label}</DropdownMenuLabel>
          <DropdownMenuSeparator />
          {entries.map((entry) => (
            <DropdownMenuItem key={entry.label} shortcut={entry.shortcut} onSelect={entry.run}>
              {entry.label}
            </DropdownMenuItem>
          ))}
        </DropdownMenuContent>
      </DropdownMenu>
    ))}
  </nav>
);
