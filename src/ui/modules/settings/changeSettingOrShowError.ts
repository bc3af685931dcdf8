import type { SettingKey, SettingValue } from "@/contract/constants/settings";
import { changeSetting } from "@/ui/data/settings";
import { showErrorToast } from "@/ui/kit/overlays/toastStore";

/**
 * For switches and lists, which save every change immediately. If saving fails, this shows an error and returns false.
 */
export const changeSettingOrShowError = <K extends SettingKey>(
  key: K,
  change: (stored: SettingValue<K>) => SettingValue<K>,
): Promise<boolean> =>
  changeSetting(key, change).then(
    () => true,
    (error) => {
      showErrorToast("Could not save", error, "Try again.");
      return false;
    },
  );
