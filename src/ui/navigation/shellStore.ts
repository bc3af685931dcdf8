import { create } from "zustand";
import type { ModuleId } from "@/contract/constants/permissions";
import { MODULE_META } from "./modules";
import { restoreTabs, saveTabs, type TabSession } from "./savedTabs";
import { unsavedDialogText } from "./unsavedDialogText";
import {
  backTargetOf,
  HOME_TAB,
  MODULE_DEFAULT_VIEW,
  moduleOf,
  type ShellTab,
  tabIdFor,
  type ViewDescriptor,
} from "./views";

interface ShellState extends TabSession {
  activeModule: ModuleId;
  sidebarCollapsed: boolean;
  paletteOpen: boolean;
  toggleSidebar(): void;
  setPaletteOpen(open: boolean): void;
  /** Activates the view's tab, or opens a new one. The default title is the module's label. */
  openView(view: ViewDescriptor, title?: string): void;
  closeTab(tabId: string): void;
  focusTab(tabId: string): void;
  /**
   * Closes a tab, by default the active one, and activates the tab from which it was opened. If the user has already
   * switched to another tab, that one stays active.
   */
  goBack(tabId?: string): void;
  renameTab(tabId: string, title: string): void;
  setTabState(tabId: string, key: string, value: unknown): void;
  /** Keeps the tabs if the same user signs in again, and closes them if it's another user. */
  startUserSession(userId: string): void;
  /** Closes all tabs except Home, and deletes all drafts and unsaved dialog text. */
  reset(): void;
}

const INITIAL_SESSION: TabSession = {
  userId: undefined,
  tabs: [HOME_TAB],
  activeTabId: "home",
  focusHistory: ["home"],
  tabState: {},
};

/** Returns the history after a tab has become active: the tab's id is moved to the end. */
export const touched = (focusHistory: readonly string[], tabId: string): string[] => [
  ...focusHistory.filter((id) => id !== tabId),
  tabId,
];

/** The part of the store's state that changes when a tab becomes active. */
const getActiveTabState = (tab: ShellTab, focusHistory: readonly string[]) => ({
  activeTabId: tab.id,
  activeModule: moduleOf(tab.view),
  focusHistory: touched(focusHistory, tab.id),
});

const omitKey = <T>(record: Record<string, T>, key: string): Record<string, T> => {
  const { [key]: _, ...rest } = record;
  return rest;
};

const restored = restoreTabs() ?? INITIAL_SESSION;

/** The open tabs, and whether the sidebar is collapsed and the command palette is open. */
export const useShellStore = create<ShellState>()((set, get) => ({
  ...restored,
  activeModule: moduleOf(restored.tabs.find(({ id }) => id === restored.activeTabId)!.view),
  sidebarCollapsed: true,
  paletteOpen: false,

  toggleSidebar: () => set(({ sidebarCollapsed }) => ({ sidebarCollapsed: !sidebarCollapsed })),
  setPaletteOpen: (paletteOpen) => set({ paletteOpen }),

  openView: (view, title) =>
    set(({ tabs, activeTabId, focusHistory, tabState }) => {
      const id = tabIdFor(view);
      const openTab = tabs.find((tab) => tab.id === id);
      if (!openTab) {
        const { label, icon } = MODULE_META[moduleOf(view)];
        const tab = { id, title: title ?? label, icon, view, closable: true, openerId: activeTabId };
        return {
          tabs: [...tabs, tab],
          ...getActiveTabState(tab, focusHistory),
          // The screen may have stored its state once more after its tab was closed.
          tabState: omitKey(tabState, id),
        };
      }
      const tab = {
        ...openTab,
        view,
        title: title ?? openTab.title,
        openerId: id === activeTabId ? openTab.openerId : activeTabId,
      };
      const isSameView = JSON.stringify(openTab.view) === JSON.stringify(view);
      return {
        tabs: tabs.map((other) => (other === openTab ? tab : other)),
        ...getActiveTabState(tab, focusHistory),
        // With other parameters, such as another `initialTab`, the screen starts with its default state.
        tabState: isSameView ? tabState : omitKey(tabState, id),
      };
    }),

  closeTab: (tabId) =>
    set((state) => {
      if (tabId === "home" || !state.tabs.some(({ id }) => id === tabId)) return state;
      const tabs = state.tabs.filter(({ id }) => id !== tabId);
      const focusHistory = state.focusHistory.filter((id) => id !== tabId);
      const tabState = omitKey(state.tabState, tabId);
      if (tabId !== state.activeTabId) return { tabs, focusHistory, tabState };
      const next = tabs.find(({ id }) => id === focusHistory.at(-1)) ?? tabs.at(-1)!;
      return { tabs, tabState, ...getActiveTabState(next, focusHistory) };
    }),

  focusTab: (tabId) =>
    set((state) => {
      const tab = state.tabs.find(({ id }) => id === tabId);
      return tab ? getActiveTabState(tab, state.focusHistory) : state;
    }),

  goBack: (tabId = get().activeTabId) => {
    const { tabs, activeTabId, closeTab, focusTab, openView } = get();
    const tab = tabs.find(({ id }) => id === tabId);
    if (!tab?.closable) return;
    const target = backTargetOf(tabs, tab);
    closeTab(tabId);
    if (tabId !== activeTabId) return;
    if ("tabId" in target) focusTab(target.tabId);
    else openView(target.view);
  },

  renameTab: (tabId, title) => {
    const { tabs } = get();
    const isNew = tabs.some((tab) => tab.id === tabId && tab.title !== title);
    if (isNew) set({ tabs: tabs.map((tab) => (tab.id === tabId ? { ...tab, title } : tab)) });
  },

  setTabState: (tabId, key, value) =>
    set(({ tabState }) => ({ tabState: { ...tabState, [tabId]: { ...tabState[tabId], [key]: value } } })),

  startUserSession: (userId) => {
    if (get().userId === userId) return;
    get().reset();
    set({ userId });
  },
  reset: () => {
    unsavedDialogText.clear();
    set({ ...INITIAL_SESSION, activeModule: "home", paletteOpen: false });
  },
}));

useShellStore.subscribe((state, previous) => {
  const savedFields = ["userId", "tabs", "activeTabId", "focusHistory", "tabState"] as const;
  if (savedFields.some((field) => state[field] !== previous[field])) saveTabs(state);
});

export const openModule = (moduleId: ModuleId): void =>
  useShellStore.getState().openView(MODULE_DEFAULT_VIEW[moduleId]);
