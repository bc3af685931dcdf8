import { hashKey, queryOptions, useQuery } from "@tanstack/react-query";
import {
  NEW_OPTION_COLOR,
  PICKLIST_DEFAULTS,
  type PicklistKey,
  SETTING_DEFAULTS,
  type SettingKey,
  type SettingValue,
  type Shift,
  settingFrom,
} from "@/contract/choices/settings";
import type { TenantSettings } from "@/contract/settings";
import { shiftsOf } from "@/contract/shifts";
import { type AddNewOption, namedOptions, type SelectOption } from "@/ui/kit/fields/selectOptions";
import { usePermissions } from "./authStore";
import { ApiError } from "./engine/ApiError";
import { callApi } from "./engine/callApi";
import { showChange } from "./engine/liveRefresh";
import { queryClient } from "./engine/queryClient";
import { inOrder, onNewest } from "./engine/underWay";

export const settingsHttpSource = {
  list: () => callApi("settings.list", {}),
  /** Writes the whole value for everybody in the firm, in place of what was stored when it was read. */
  set: async <K extends SettingKey>(key: K, value: SettingValue<K>, before: unknown = null) => {
    await callApi("settings.set", { scope: "tenant", key, value, madeOf: { value: before } });
  },
};

/** What the firm has stored, whole and unchanged, or else the built-in value. */
const settingIn = <K extends SettingKey>(settings: TenantSettings, key: K) =>
  (settings[key] ?? SETTING_DEFAULTS[key]) as SettingValue<K>;

let running = 0;
let ended = 0;
const settingsQuery = queryOptions({
  queryKey: ["settings", "list"],
  queryFn: async (): Promise<TenantSettings> => {
    const before = ended;
    const read = await settingsHttpSource.list();
    // It may lack what was on its way meanwhile, which would vanish for a moment. The last change's end loads it again.
    const isBehind = running > 0 || ended !== before;
    return (isBehind && queryClient.getQueryData(settingsQuery.queryKey)) || read;
  },
});
/** All that the firm has stored, once it is loaded. */
export const useStoredSettings = () => useQuery(settingsQuery).data;
const useSettingsList = () => useStoredSettings() ?? {};

/** One of the firm's settings as it counts; its built-in value until they are loaded. */
export const useSetting = <K extends SettingKey>(key: K): SettingValue<K> =>
  settingFrom(key, useSettingsList()[key]);

/** The same for a screen that is about the setting: it says whether it is loaded, and shows what was stored. */
export const useSettingQuery = <K extends SettingKey>(key: K) =>
  useQuery({ ...settingsQuery, select: (settings) => settingIn(settings, key) });

/** One of them read anew, for what mustn't go by its built-in value because the firm's own isn't loaded. */
export const readSetting = async <K extends SettingKey>(key: K): Promise<SettingValue<K>> =>
  settingFrom(key, (await settingsHttpSource.list())[key]);

/** The days on which the firm is closed. */
export const useHolidays = () => useSettingQuery("holidays");

/** The choices of a picker, and what the record holds. */
export function usePicklist(
  key: PicklistKey,
  current?: string,
  { isNeverEmpty = false } = {},
): readonly SelectOption[] {
  const stored = useSetting(key);
  return namedOptions(isNeverEmpty && stored.length === 0 ? PICKLIST_DEFAULTS[key] : stored, current);
}

/** How a list keeps a name that is added while picking. */
const NEW_ENTRY = {
  name: (name: string) => name,
  labeled: (label: string) => ({ label, color: NEW_OPTION_COLOR }),
  stage: (label: string) => ({ label, color: NEW_OPTION_COLOR, pinned: false }),
};

/** The settings as the server has them, as far as that is known, while changes are running. */
let stored: TenantSettings | undefined;

/**
 * Changes a setting as it stands on the server by then, one change after the other, so that two people who change one
 * list keep each other's entries. Whoever looks at it sees the change at once, and sees it undone when it fails.
 */
export async function changeSetting<K extends SettingKey>(
  key: K,
  change: (stored: SettingValue<K>, settings: TenantSettings) => SettingValue<K>,
): Promise<void> {
  const { queryKey } = settingsQuery;
  const shown = queryClient.getQueryData(queryKey);
  // It may refuse, and then nothing has begun.
  const next = shown && change(settingIn(shown, key), shown);
  if (running === 0) stored = shown;
  running += 1;
  const show = (value: SettingValue<K>) =>
    queryClient.setQueryData(queryKey, (settings) => settings && { ...settings, [key]: value });
  if (next !== undefined) show(next);

  const read = async () => {
    stored = await settingsHttpSource.list();
    return stored;
  };
  async function write(settings: TenantSettings) {
    const now = settingIn(settings, key);
    const changed = change(now, settings);
    if (changed === now) return;
    await settingsHttpSource.set(key, changed, settings[key]).catch(async (error) => {
      if (error instanceof ApiError && error.code === "conflict") throw error;
      // The answer may be lost, and the change made.
      const now = await read().catch(() => undefined);
      if (!now || hashKey([settingIn(now, key)]) !== hashKey([changed])) throw error;
    });
    stored = { ...stored, [key]: changed };
  }
  try {
    await inOrder(`setting ${key}`, async () => onNewest(stored ?? (await read()), read, write));
    // With what colleagues have changed. Another change of one's own would vanish for a moment.
    if (running === 1 && stored) show(settingIn(stored, key));
  } catch (error) {
    if (stored) show(settingIn(stored, key));
    throw error;
  } finally {
    running -= 1;
    ended += 1;
    showChange("settings");
  }
}

const addToPicklist = (key: SettingKey, name: string, shape: keyof typeof NEW_ENTRY): Promise<void> =>
  changeSetting(key, (stored) => {
    const entries = stored as (string | { label: string })[];
    const isSame = (entry: string | { label: string }) =>
      (typeof entry === "string" ? entry : entry.label).toLowerCase() === name.toLowerCase();
    return entries.some(isSame) ? stored : ([...entries, NEW_ENTRY[shape](name)] as typeof stored);
  });

/** Lets a select extend one of the firm's lists, for users who may manage its settings. */
export function useMasterDataAdd(
  key: SettingKey,
  noun: string,
  shape: keyof typeof NEW_ENTRY = "name",
): AddNewOption | undefined {
  const { can } = usePermissions();
  if (!can("settings", "manage")) return undefined;
  return { label: noun, onAdd: (name) => addToPicklist(key, name, shape) };
}

/** The firm's working shifts. */
export const useShifts = (): readonly Shift[] => shiftsOf(useSetting("shifts"), useSetting("business_hours"));
