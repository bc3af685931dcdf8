import { type SettingKey, type SettingValue, settingOrDefault } from "@/contract/constants/settings";
import { settingSchemas } from "@/contract/settings";
import type { Firm } from "./firm";
import { Refusal } from "./refusal";

/** Returns one of the firm's settings. Missing or invalid parts are replaced by their defaults. */
export function getSetting<K extends SettingKey>(firm: Firm, key: K): SettingValue<K> {
  // `unrestricted`, because settings also apply to clients' contacts, who may not read them.
  const stored = firm.unrestricted.list("settings", { key }).find(({ userId }) => userId === null);
  return settingOrDefault(key, keepValidSettingParts(key, stored?.value));
}

const SUNDAY = 0;

/**
 * Returns a function that gives the weekly days off on a date, as numbers from 0 for Sunday. A new setting doesn't
 * change the days off in the past.
 */
export function createWeeklyOffFinder(firm: Firm): (day: string) => ReadonlySet<number> {
  const key = "weekly_off_days";
  const stored = firm.unrestricted.list("settings", { key }).find(({ userId }) => userId === null);
  const periods = [...(stored?.earlier ?? []), { until: "9999", value: stored?.value }].map(
    ({ until, value }) => ({
      until,
      days: new Set([SUNDAY, ...settingOrDefault(key, keepValidSettingParts(key, value))]),
    }),
  );
  return (day) => periods.find(({ until }) => day <= until)!.days;
}

/**
 * Removes invalid parts of a stored setting, which earlier versions accepted. Returns undefined if nothing valid
 * remains.
 */
export function keepValidSettingParts(key: string, stored: unknown): unknown {
  const schema = settingSchemas.get(key);
  if (!schema || stored === null || stored === undefined) return stored;
  const { error } = schema.safeParse(stored);
  if (!error) return stored;
  const invalidParts = new Set<unknown>(error.issues.map(({ path: [part] }) => part));
  // The value as a whole has the wrong type.
  if (invalidParts.has(undefined)) return undefined;
  const validParts = Array.isArray(stored)
    ? stored.filter((_, index) => !invalidParts.has(index))
    : Object.fromEntries(Object.entries(stored).filter(([part]) => !invalidParts.has(part)));
  return schema.safeParse(validParts).success ? validParts : undefined;
}

/** Returns "access controls" for "access_controls". */
export const settingLabel = (key: string): string => key.replace(/[._]/g, " ");

/** Refuses invalid values: a single invalid holiday would break attendance for the whole firm. */
export function checkSetting(key: string, value: unknown): void {
  const issue = value === null ? undefined : settingSchemas.get(key)?.safeParse(value).error?.issues[0];
  if (!issue) return;
  const place = issue.path.map((part) =>
    typeof part === "number" ? `entry ${part + 1}` : String(part).replace(/[A-Z]/g, " $&").toLowerCase(),
  );
  const name = settingLabel(key);
  const where = [name[0].toUpperCase() + name.slice(1), ...place].join(", ");
  throw new Refusal("validation_failed", `${where}: ${issue.message}`);
}
