import { useShellStore } from "./shellStore";

/** Where a screen's form holds what was never saved, by the titles of the open entries. */
export function unsavedForms(): string[] {
  const { tabs, tabState } = useShellStore.getState();
  const isUnsaved = (tabId: string) => {
    const form = tabState[tabId]?.form as { before: unknown; values: unknown } | undefined;
    return form !== undefined && JSON.stringify(form.before) !== JSON.stringify(form.values);
  };
  return tabs.filter(({ id }) => isUnsaved(id)).map(({ title }) => title);
}
