import type { SettingKey, SettingValue } from "@/contract/constants/settings";
import { changeSetting } from "@/ui/data/settings";
import { showErrorToast } from "@/ui/kit/overlays/toastStore";

/**
 * For switches and lists, which have no button to save: what they show says that it is done, and a message that it
 * isn't. Answers whether it is.
 */
export const changeAtOnce = <K extends SettingKey>(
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
