import type { SettingKey, SettingValue } from "@/contract/choices/settings";
import { changeSetting } from "@/ui/data/settings";
import { tellFailure } from "@/ui/kit/overlays/toastStore";

/** For switches and lists, which have no button to save: what they show says that it is done, and a message that it isn't. */
export const changeAtOnce = <K extends SettingKey>(
  key: K,
  change: (stored: SettingValue<K>) => SettingValue<K>,
): Promise<void> =>
  changeSetting(key, change).catch((error) => tellFailure("Could not save", error, "Try again."));
