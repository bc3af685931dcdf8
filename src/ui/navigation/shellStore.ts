import { create } from "zustand";
import type { ModuleId } from "@/contract/choices/permissions";
import { leftTexts } from "./leftTexts";
import { MODULE_META } from "./modules";
import { restoreTabs, saveTabs, type TabSession } from "./savedTabs";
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
  /** Brings the view's entry forward, or opens one; without a title a new entry takes its module's label. */
  openView(view: ViewDescriptor, title?: string): void;
  closeTab(tabId: string): void;
  focusTab(tabId: string): void;
  /**
   * Closes an entry, without an id the active one, and shows the place that it was opened from. When the user has
   * gone elsewhere meanwhile, he is left there.
   */
  goBack(tabId?: string): void;
  renameTab(tabId: string, title: string): void;
  setTabState(tabId: string, key: string, value: unknown): void;
  /** Whoever signs in finds what he left when his session ended, and nothing of anybody else. */
  enter(userId: string): void;
  /** Back to the home entry alone. */
  reset(): void;
}

const AT_HOME: TabSession = {
  userId: undefined,
  tabs: [HOME_TAB],
  activeTabId: "home",
  focusHistory: ["home"],
  tabState: {},
};

/** The focus list after an entry was activated: its id is the last, and there once. */
export const touched = (focusHistory: readonly string[], tabId: string): string[] => [
  ...focusHistory.filter((id) => id !== tabId),
  tabId,
];

const activated = (tab: ShellTab, focusHistory: readonly string[]) => ({
  activeTabId: tab.id,
  activeModule: moduleOf(tab.view),
  focusHistory: touched(focusHistory, tab.id),
});

const without = <T>(record: Record<string, T>, key: string): Record<string, T> => {
  const { [key]: _, ...rest } = record;
  return rest;
};

const restored = restoreTabs() ?? AT_HOME;

/** Where the user is in the workspace, and the places that are open beside it. */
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
      const open = tabs.find((tab) => tab.id === id);
      if (!open) {
        const { label, icon } = MODULE_META[moduleOf(view)];
        const tab = { id, title: title ?? label, icon, view, closable: true, openerId: activeTabId };
        return {
          tabs: [...tabs, tab],
          ...activated(tab, focusHistory),
          // A screen may have written once more after it was closed.
          tabState: without(tabState, id),
        };
      }
      const tab = {
        ...open,
        view,
        title: title ?? open.title,
        openerId: id === activeTabId ? open.openerId : activeTabId,
      };
      const sameView = JSON.stringify(open.view) === JSON.stringify(view);
      return {
        tabs: tabs.map((other) => (other === open ? tab : other)),
        ...activated(tab, focusHistory),
        // Other parameters are another question: the screen starts from them, not from where it was left.
        tabState: sameView ? tabState : without(tabState, id),
      };
    }),

  closeTab: (tabId) =>
    set((state) => {
      if (tabId === "home" || !state.tabs.some(({ id }) => id === tabId)) return state;
      const tabs = state.tabs.filter(({ id }) => id !== tabId);
      const focusHistory = state.focusHistory.filter((id) => id !== tabId);
      const tabState = without(state.tabState, tabId);
      if (tabId !== state.activeTabId) return { tabs, focusHistory, tabState };
      const next = tabs.find(({ id }) => id === focusHistory.at(-1)) ?? tabs.at(-1)!;
      return { tabs, tabState, ...activated(next, focusHistory) };
    }),

  focusTab: (tabId) =>
    set((state) => {
      const tab = state.tabs.find(({ id }) => id === tabId);
      return tab ? activated(tab, state.focusHistory) : state;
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

  enter: (userId) => {
    if (get().userId === userId) return;
    get().reset();
    set({ userId });
  },
  reset: () => {
    leftTexts.clear();
    set({ ...AT_HOME, activeModule: "home", paletteOpen: false });
  },
}));

useShellStore.subscribe((state, before) => {
  const kept = ["userId", "tabs", "activeTabId", "focusHistory", "tabState"] as const;
  if (kept.some((field) => state[field] !== before[field])) saveTabs(state);
});

/** Opens what the module starts with. */
export const openModule = (moduleId: ModuleId): void =>
  useShellStore.getState().openView(MODULE_DEFAULT_VIEW[moduleId]);
