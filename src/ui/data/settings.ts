import { queryOptions, useQuery } from "@tanstack/react-query";
import {
  NEW_OPTION_COLOR,
  type PicklistKey,
  SETTING_DEFAULTS,
  type SettingKey,
  type SettingValue,
  type Shift,
} from "@/contract/choices/settings";
import type { TenantSettings } from "@/contract/settings";
import { shiftsOf } from "@/contract/shifts";
import { type AddNewOption, namedOptions, type SelectOption } from "@/ui/kit/selectOptions";
import { usePermissions } from "./authStore";
import { callApi } from "./callApi";
import { showChange } from "./liveRefresh";

export const settingsHttpSource = {
  list: () => callApi("settings.list", {}),
  /** Writes the whole value for everybody in the firm. */
  set: async <K extends SettingKey>(key: K, value: SettingValue<K>) => {
    await callApi("settings.set", { scope: "tenant", key, value });
  },
};

/** What the firm has stored, whole and unchanged, or else the built-in value. */
const settingIn = <K extends SettingKey>(settings: TenantSettings, key: K) =>
  (settings[key] ?? SETTING_DEFAULTS[key]) as SettingValue<K>;

const settingsQuery = queryOptions({ queryKey: ["settings", "list"], queryFn: settingsHttpSource.list });
const useSettingsList = () => useQuery(settingsQuery).data ?? {};

/** One of the firm's settings; its built-in value until they are loaded. */
export const useSetting = <K extends SettingKey>(key: K): SettingValue<K> =>
  settingIn(useSettingsList(), key);

/** The days on which the firm is closed. A list of them says whether it is loaded. */
export const useHolidays = () =>
  useQuery({ ...settingsQuery, select: (settings) => settingIn(settings, "holidays") });

/** The choices of a picker, and what the record holds. */
export const usePicklist = (key: PicklistKey, current?: string): readonly SelectOption[] =>
  namedOptions(useSetting(key), current);

/** How a list keeps a name that is added while picking. */
const NEW_ENTRY = {
  name: (name: string) => name,
  labeled: (label: string) => ({ label, color: NEW_OPTION_COLOR }),
  stage: (label: string) => ({ label, color: NEW_OPTION_COLOR, pinned: false }),
};

/** Adds to the list as it stands on the server now, the built-in one included while the firm has stored none. */
async function addToPicklist(key: SettingKey, name: string, shape: keyof typeof NEW_ENTRY): Promise<void> {
  const entries = settingIn(await settingsHttpSource.list(), key) as (string | { label: string })[];
  const isSame = (entry: string | { label: string }) =>
    (typeof entry === "string" ? entry : entry.label).toLowerCase() === name.toLowerCase();
  if (entries.some(isSame)) return;
  await settingsHttpSource.set(key, [...entries, NEW_ENTRY[shape](name)] as SettingValue<typeof key>);
  showChange("settings");
}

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
