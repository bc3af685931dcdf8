import { beforeEach, expect, test, vi } from "vitest";
import type { ViewDescriptor } from "./views";

const KEY = "kavlo.shell.tabs";
const saved = new Map<string, string>();
vi.stubGlobal("sessionStorage", {
  getItem: (key: string) => saved.get(key) ?? null,
  setItem: (key: string, value: string) => saved.set(key, value),
});

/** Returns the store as it is after the window has reloaded. */
async function load() {
  vi.resetModules();
  const { useShellStore } = await import("./shellStore");
  return useShellStore.getState;
}

beforeEach(() => saved.clear());

const list: ViewDescriptor = { kind: "clientsList" };
const client = (clientId: string, initialTab?: string): ViewDescriptor => ({
  kind: "clientDetail",
  clientId,
  initialTab,
});

test("opening a view again activates its tab instead of adding another one", async () => {
  const store = await load();
  store().openView(list);
  store().openView(client("a"), "Surya Traders");
  store().setTabState("clientDetail:a", "tab", "notes");
  store().openView({ kind: "task" });
  store().openView(client("a"));

  expect(store().tabs.map(({ id }) => id)).toEqual(["home", "clientsList", "clientDetail:a", "task"]);
  expect(store().tabs[2]).toMatchObject({ title: "Surya Traders", openerId: "task" });
  expect(store()).toMatchObject({ activeTabId: "clientDetail:a", activeModule: "clients" });
  expect(store().focusHistory).toEqual(["home", "clientsList", "task", "clientDetail:a"]);
  expect(store().tabState["clientDetail:a"]).toEqual({ tab: "notes" });

  // The tab is already active, so its opener stays. The view has another `initialTab`, so the tab's state is reset.
  store().openView(client("a", "ledger"), "Surya Traders LLP");
  expect(store().tabs[2]).toMatchObject({ title: "Surya Traders LLP", openerId: "task" });
  expect(store().tabState["clientDetail:a"]).toBeUndefined();
});

test("closing a tab activates the last used one, and Back activates its opener", async () => {
  const store = await load();
  const open = () => {
    store().reset();
    store().openView(list);
    store().openView(client("a"));
    store().openView({ kind: "task" });
    store().focusTab("clientDetail:a");
    store().setTabState("clientDetail:a", "tab", "notes");
  };
  open();
  store().closeTab("clientDetail:a");
  expect(store()).toMatchObject({ activeTabId: "task", activeModule: "task", tabState: {} });

  open();
  store().goBack();
  expect(store().activeTabId).toBe("clientsList");
  expect(store().focusHistory).toEqual(["home", "task", "clientsList"]);

  // The clients list, from which the client was opened, is closed. Back opens it again.
  open();
  store().closeTab("clientsList");
  expect(store().activeTabId).toBe("clientDetail:a");
  store().goBack();
  expect(store().tabs.at(-1)).toMatchObject({ id: "clientsList", title: "Clients", openerId: "task" });

  // A save finishes after the user has switched to another tab.
  open();
  store().focusTab("task");
  store().goBack("clientDetail:a");
  expect(store().tabs.map(({ id }) => id)).toEqual(["home", "clientsList", "task"]);
  expect(store().activeTabId).toBe("task");

  store().focusTab("home");
  const atHome = store();
  store().goBack();
  store().closeTab("home");
  store().focusTab("gone");
  expect(store()).toBe(atHome);
});

test("a reload restores the tabs, but not after a sign-out or for another user", async () => {
  const before = await load();
  before().toggleSidebar();
  before().setPaletteOpen(true);
  expect(saved.size).toBe(0);

  before().startUserSession("asha");
  before().openView(client("a"), "Surya Traders");
  before().setTabState("clientDetail:a", "year", null);
  const after = await load();
  expect(after()).toMatchObject({ activeModule: "clients", sidebarCollapsed: true, paletteOpen: false });
  expect(after().tabs.map(({ title, icon }) => [title, icon !== undefined])).toEqual([
    ["Home", true],
    ["Surya Traders", true],
  ]);
  after().startUserSession("asha");
  expect(after().tabState).toEqual({ "clientDetail:a": { year: null } });
  // Asha's session has expired, and another user signs in.
  const next = await load();
  next().startUserSession("bina");
  expect(next()).toMatchObject({ tabs: [{ id: "home" }], activeTabId: "home", tabState: {} });

  after().reset();
  expect((await load())()).toMatchObject({ activeTabId: "home", focusHistory: ["home"], tabState: {} });
});

test("invalid stored tabs are ignored completely", async () => {
  const home = { id: "home", title: "Home", view: { kind: "home" }, closable: false };
  const tasks = { id: "task", title: "Task", view: { kind: "task" }, closable: true };
  const good = {
    tabs: [home, tasks],
    activeTabId: "task",
    focusHistory: ["gone", "home", "task"],
    tabState: {},
  };
  const loadFrom = async (text: string) => {
    saved.set(KEY, text);
    return (await load())();
  };

  expect((await loadFrom(JSON.stringify(good))).focusHistory).toEqual(["home", "task"]);
  for (const text of [
    "{",
    "null",
    JSON.stringify({ ...good, tabs: [tasks] }),
    JSON.stringify({ ...good, activeTabId: "gone" }),
    JSON.stringify({ ...good, focusHistory: undefined }),
    JSON.stringify({ ...good, tabs: [home, tasks, { ...tasks, id: "old", view: { kind: "old" } }] }),
  ]) {
    expect(await loadFrom(text)).toMatchObject({ activeTabId: "home", tabs: [{ id: "home" }] });
  }
});
