import type { SettingKey, SettingValue } from "@/contract/choices/settings";
import { changeSetting } from "@/ui/data/settings";
import { tellFailure } from "@/ui/kit/overlays/toastStore";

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
      tellFailure("Could not save", error, "Try again.");
      return false;
    },
  );
