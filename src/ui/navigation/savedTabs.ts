import { MODULE_META } from "./modules";
import { moduleOf, type ShellTab } from "./views";

const STORAGE_KEY = "kavlo.shell.tabs";

/** The open tabs and their state, which are restored when the window reloads. */
export interface TabSession {
  /** The user who opened the tabs. Undefined before a user has signed in. */
  userId?: string;
  tabs: ShellTab[];
  activeTabId: string;
  /** Tab ids, ordered by when they were last active. The active tab is the last one. */
  focusHistory: string[];
  /** The state of each tab's screen, such as its filters: by tab id, then by key. */
  tabState: Record<string, Record<string, unknown>>;
}

/** Leaves out the tabs' icons, because components can't be stored as JSON. */
interface SavedTabSession extends Omit<TabSession, "tabs"> {
  tabs: Omit<ShellTab, "icon">[];
}

export function saveTabs({ userId, tabs, activeTabId, focusHistory, tabState }: TabSession): void {
  const session: SavedTabSession = {
    userId,
    tabs: tabs.map(({ icon: _, ...tab }) => tab),
    activeTabId,
    focusHistory,
    tabState,
  };
  try {
    sessionStorage.setItem(STORAGE_KEY, JSON.stringify(session));
  } catch {
    // The storage may be full. The next reload then restores older tabs.
  }
}

/** Returns undefined if the stored tabs are missing or invalid. Then only the home tab is open. */
export function restoreTabs(): TabSession | undefined {
  try {
    const saved: SavedTabSession = JSON.parse(sessionStorage.getItem(STORAGE_KEY) ?? "");
    const tabs = saved.tabs.map((tab) => ({ ...tab, icon: MODULE_META[moduleOf(tab.view)].icon }));
    const isOpen = (tabId: string) => tabs.some(({ id }) => id === tabId);
    if (!isOpen("home") || !isOpen(saved.activeTabId)) return undefined;
    return {
      userId: saved.userId,
      tabs,
      activeTabId: saved.activeTabId,
      focusHistory: saved.focusHistory.filter(isOpen),
      tabState: saved.tabState ?? {},
    };
  } catch {
    return undefined;
  }
}
