import { type SettingKey, type SettingValue, settingOrDefault } from "@/contract/constants/settings";
import { changeSetting, useSetting } from "@/ui/data/settings";
import type { Fields } from "@/ui/records/fieldsFor";
import { useDraftForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

/**
 * A form for one of the firm's settings. It only saves the fields that the user has changed, so that two users who edit
 * the same setting don't undo each other's changes.
 */
export function useSettingForm<K extends SettingKey, F extends Fields>(
  key: K,
  fields: F,
  successMessage: string,
) {
  // Unsaved text is kept when the user leaves the page. This isn't the case for forms with switches, because the user
  // could later mistake an unsaved switch for the stored setting.
  const hasSwitches = Object.values(fields).some((value) => typeof value === "boolean");
  const form = useDraftForm(fields, hasSwitches ? undefined : `setting ${key}`, useSetting(key) ?? undefined);
  const savingState = useSaving(
    () =>
      changeSetting(key, (stored) => {
        const changes = form.changesToSetting(settingOrDefault(key, stored) ?? undefined);
        return { ...(stored ?? fields), ...changes } as SettingValue<K>;
      }),
    { successMessage, errorTitle: "Could not save", form, close: form.discard },
  );
  return { form, ...savingState };
}
