import { type SettingKey, type SettingValue, settingOrDefault } from "@/contract/constants/settings";
import { changeSetting, useSetting } from "@/ui/data/settings";
import type { Fields } from "@/ui/records/fieldsFor";
import { useDraftForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

/**
 * A card's form over one of the firm's settings. It saves what differs from the setting, so that two people who change one
 * keep each other's changes.
 */
export function useSettingForm<K extends SettingKey, F extends Fields>(
  key: K,
  fields: F,
  successMessage: string,
) {
  // Text waits for the user. A switch that he never saved would read as one that holds.
  const hasSwitches = Object.values(fields).some((value) => typeof value === "boolean");
  const form = useDraftForm(fields, hasSwitches ? undefined : `setting ${key}`, useSetting(key) ?? undefined);
  const saving = useSaving(
    () =>
      changeSetting(key, (stored) => {
        const changes = form.changesToSetting(settingOrDefault(key, stored) ?? undefined);
        return { ...(stored ?? fields), ...changes } as SettingValue<K>;
      }),
    { successMessage, errorTitle: "Could not save", form, close: form.discard },
  );
  return { form, ...saving };
}
