import { SETTING_DEFAULTS, type SettingKey, type SettingValue } from "@/contract/choices/settings";
import type { Firm } from "./firm";

/** One of the firm's settings. What was never stored counts as built in, also a part of it. */
export function settingOf<K extends SettingKey>(firm: Firm, key: K): SettingValue<K> {
  const builtIn: unknown = SETTING_DEFAULTS[key];
  // They hold for clients' contacts too, who see none of them.
  const stored = firm.whole.list("settings", { key }).find(({ userId }) => userId === null)?.value ?? builtIn;
  const hasParts = typeof builtIn === "object" && builtIn !== null && !Array.isArray(builtIn);
  return (hasParts ? { ...builtIn, ...(stored as object) } : stored) as SettingValue<K>;
}
