import { MODULE_META } from "./modules";
import { moduleOf, type ShellTab } from "./views";

const STORAGE_KEY = "kavlo.shell.tabs";

/** The part of the navigation that a reload of the window brings back. */
export interface TabSession {
  /** Whose it is. */
  userId?: string;
  tabs: ShellTab[];
  activeTabId: string;
  /** Ids of the open entries, the active one last. */
  focusHistory: string[];
  /** What each entry's screen keeps between visits: entry id, then key. */
  tabState: Record<string, Record<string, unknown>>;
}

/** Icons are code and can't be stored. */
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
    // A full storage costs the place after the next reload, not the work in hand.
  }
}

/** What was saved, or nothing when any of it can't be used: the workspace then starts at home. */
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
