import { hashKey, queryOptions, useQuery } from "@tanstack/react-query";
import {
  NEW_OPTION_COLOR,
  PICKLIST_DEFAULTS,
  type PicklistKey,
  SETTING_DEFAULTS,
  type SettingKey,
  type SettingValue,
  type Shift,
  settingOrDefault,
} from "@/contract/constants/settings";
import type { TenantSettings } from "@/contract/settings";
import { applyBusinessHours } from "@/contract/shifts";
import { type AddNewOption, optionsFromNames, type SelectOption } from "@/ui/kit/fields/selectOptions";
import { ApiError } from "./api/ApiError";
import { callApi } from "./api/callApi";
import { refreshAfterChange } from "./api/liveRefresh";
import { queryClient } from "./api/queryClient";
import { retryOnConflict, runInSequence } from "./api/runningChanges";
import { usePermissions } from "./authStore";

export const settingsHttpSource = {
  list: () => callApi("settings.list", {}),
  /**
   * Replaces the whole value for all users of the firm. The server refuses this if the stored value isn't `before`
   * any more.
   */
  set: async <K extends SettingKey>(key: K, value: SettingValue<K>, before: unknown = null) => {
    await callApi("settings.set", { scope: "tenant", key, value, madeOf: { value: before } });
  },
};

/** Unlike `settingOrDefault`, adds no defaults for missing fields. */
const storedSettingOrDefault = <K extends SettingKey>(settings: TenantSettings, key: K) =>
  (settings[key] ?? SETTING_DEFAULTS[key]) as SettingValue<K>;

let runningChanges = 0;
let endedChanges = 0;
const settingsQuery = queryOptions({
  queryKey: ["settings", "list"],
  queryFn: async (): Promise<TenantSettings> => {
    const endedBefore = endedChanges;
    const loaded = await settingsHttpSource.list();
    // The answer may lack a change that was being saved, and the screen would briefly show the old value. After
    // the last change, the settings are loaded again.
    const isBehind = runningChanges > 0 || endedChanges !== endedBefore;
    return (isBehind && queryClient.getQueryData(settingsQuery.queryKey)) || loaded;
  },
});
/** All settings that the firm has stored. Undefined while they load. */
export const useStoredSettings = () => useQuery(settingsQuery).data;
const useSettingsList = () => useStoredSettings() ?? {};

/** The current value of a setting. While the settings load, it is the default. */
export const useSetting = <K extends SettingKey>(key: K): SettingValue<K> =>
  settingOrDefault(key, useSettingsList()[key]);

/** For screens that edit a setting: returns the query with its loading state, and the value exactly as stored. */
export const useSettingQuery = <K extends SettingKey>(key: K) =>
  useQuery({ ...settingsQuery, select: (settings) => storedSettingOrDefault(settings, key) });

/** Loads a setting from the server, for code that must not use the default while the settings are loading. */
export const readSetting = async <K extends SettingKey>(key: K): Promise<SettingValue<K>> =>
  settingOrDefault(key, (await settingsHttpSource.list())[key]);

/** The days on which the firm is closed. */
export const useHolidays = () => useSettingQuery("holidays");

/** The options of a picklist. `current` is included even if it isn't in the list any more. */
export function usePicklist(
  key: PicklistKey,
  current?: string,
  { usesDefaultsIfEmpty = false } = {},
): readonly SelectOption[] {
  const stored = useSetting(key);
  return optionsFromNames(
    usesDefaultsIfEmpty && stored.length === 0 ? PICKLIST_DEFAULTS[key] : stored,
    current,
  );
}

/** Creates a list's entry from the name that the user has typed. Lists differ in what they store for an entry. */
const CREATE_ENTRY = {
  name: (name: string) => name,
  labeled: (label: string) => ({ label, color: NEW_OPTION_COLOR }),
  stage: (label: string) => ({ label, color: NEW_OPTION_COLOR, pinned: false }),
};

/** The settings as last known from the server, while changes are running. The cache already has the new values. */
let serverSettings: TenantSettings | undefined;

/**
 * Applies a change to the latest stored value, so that two users who change the same list keep each other's
 * entries. Screens show the change immediately, and the old value again if saving fails.
 */
export async function changeSetting<K extends SettingKey>(
  key: K,
  change: (stored: SettingValue<K>, settings: TenantSettings) => SettingValue<K>,
): Promise<void> {
  const { queryKey } = settingsQuery;
  const cachedSettings = queryClient.getQueryData(queryKey);
  // `change` may throw an error, so it is called before anything is modified.
  const newValue = cachedSettings && change(storedSettingOrDefault(cachedSettings, key), cachedSettings);
  if (runningChanges === 0) serverSettings = cachedSettings;
  runningChanges += 1;
  const setCachedValue = (value: SettingValue<K>) =>
    queryClient.setQueryData(queryKey, (settings) => settings && { ...settings, [key]: value });
  if (newValue !== undefined) setCachedValue(newValue);

  const readServerSettings = async () => {
    serverSettings = await settingsHttpSource.list();
    return serverSettings;
  };
  async function saveChange(settings: TenantSettings) {
    const storedValue = storedSettingOrDefault(settings, key);
    const changed = change(storedValue, settings);
    if (changed === storedValue) return;
    await settingsHttpSource.set(key, changed, settings[key]).catch(async (error) => {
      if (error instanceof ApiError && error.code === "conflict") throw error;
      // The change may have been saved, and only its answer lost.
      const latestSettings = await readServerSettings().catch(() => undefined);
      if (!latestSettings || hashKey([storedSettingOrDefault(latestSettings, key)]) !== hashKey([changed]))
        throw error;
    });
    serverSettings = { ...serverSettings, [key]: changed };
  }
  try {
    await runInSequence(`setting ${key}`, async () =>
      retryOnConflict(serverSettings ?? (await readServerSettings()), readServerSettings, saveChange),
    );
    // Also shows other users' changes. While another change is running, this would briefly hide it.
    if (runningChanges === 1 && serverSettings) setCachedValue(storedSettingOrDefault(serverSettings, key));
  } catch (error) {
    if (serverSettings) setCachedValue(storedSettingOrDefault(serverSettings, key));
    throw error;
  } finally {
    runningChanges -= 1;
    endedChanges += 1;
    refreshAfterChange("settings");
  }
}

const addToPicklist = (key: SettingKey, name: string, entryType: keyof typeof CREATE_ENTRY): Promise<void> =>
  changeSetting(key, (stored) => {
    const entries = stored as (string | { label: string })[];
    const hasSameName = (entry: string | { label: string }) =>
      (typeof entry === "string" ? entry : entry.label).toLowerCase() === name.toLowerCase();
    return entries.some(hasSameName)
      ? stored
      : ([...entries, CREATE_ENTRY[entryType](name)] as typeof stored);
  });

/** Lets users add options to a select with one of the firm's lists. Undefined if the user may not manage settings. */
export function useMasterDataAdd(
  key: SettingKey,
  noun: string,
  entryType: keyof typeof CREATE_ENTRY = "name",
): AddNewOption | undefined {
  const { can } = usePermissions();
  if (!can("settings", "manage")) return undefined;
  return { label: noun, onAdd: (name) => addToPicklist(key, name, entryType) };
}

export const useShifts = (): readonly Shift[] =>
  applyBusinessHours(useSetting("shifts"), useSetting("business_hours"));
