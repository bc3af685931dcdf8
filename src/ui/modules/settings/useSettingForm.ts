import type { SettingKey, SettingValue } from "@/contract/choices/settings";
import { changeSetting, useSetting } from "@/ui/data/settings";
import type { Fields } from "@/ui/records/fieldsFor";
import { useDraftForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

/**
 * A card's form over one of the firm's settings. It saves what differs from the setting that filled it, so that two
 * people who change one setting keep each other's changes.
 */
export function useSettingForm<K extends SettingKey, F extends Fields>(key: K, fields: F, done: string) {
  const form = useDraftForm(fields, `setting ${key}`, useSetting(key) ?? undefined);
  const saving = useSaving(
    () => {
      const changes = form.changes();
      return changeSetting(key, (stored) => ({ ...(stored ?? fields), ...changes }) as SettingValue<K>);
    },
    { done, failed: "Could not save", form, close: form.drop },
  );
  return { form, ...saving };
}
