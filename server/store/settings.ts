import { type SettingKey, type SettingValue, settingFrom } from "@/contract/choices/settings";
import { settingShapes } from "@/contract/settings";
import type { Firm } from "./firm";
import { Refusal } from "./refusal";

/** One of the firm's settings. What was never stored counts as built in, also a part of it. */
export function settingOf<K extends SettingKey>(firm: Firm, key: K): SettingValue<K> {
  // They hold for clients' contacts too, who see none of them.
  const stored = firm.whole.list("settings", { key }).find(({ userId }) => userId === null);
  return settingFrom(key, whatFits(key, stored?.value));
}

const SUNDAY = 0;

/** The days of the week that were off on a day. What the firm changes since leaves that day as it was. */
export function weeklyOffsOf(firm: Firm): (day: string) => ReadonlySet<number> {
  const key = "weekly_off_days";
  const stored = firm.whole.list("settings", { key }).find(({ userId }) => userId === null);
  const spans = [...(stored?.earlier ?? []), { until: "9999", value: stored?.value }].map(
    ({ until, value }) => ({ until, days: new Set([SUNDAY, ...settingFrom(key, whatFits(key, value))]) }),
  );
  return (day) => spans.find(({ until }) => day <= until)!.days;
}

/** What of a stored value can be used. Older firms have stored what no screen can read: that was never stored. */
export function whatFits(key: string, stored: unknown): unknown {
  const shape = settingShapes.get(key);
  if (!shape || stored === null || stored === undefined) return stored;
  const { error } = shape.safeParse(stored);
  if (!error) return stored;
  const misfits = new Set<unknown>(error.issues.map(({ path: [part] }) => part));
  // The value itself is of another kind.
  if (misfits.has(undefined)) return undefined;
  const fitting = Array.isArray(stored)
    ? stored.filter((_, index) => !misfits.has(index))
    : Object.fromEntries(Object.entries(stored).filter(([part]) => !misfits.has(part)));
  return shape.safeParse(fitting).success ? fitting : undefined;
}

/** "holidays", "access controls" */
export const nameOfSetting = (key: string): string => key.replace(/[._]/g, " ");

/** Refuses a value that its key can't hold: one wrong holiday ended attendance for the whole firm. */
export function checkSetting(key: string, value: unknown): void {
  const issue = value === null ? undefined : settingShapes.get(key)?.safeParse(value).error?.issues[0];
  if (!issue) return;
  const place = issue.path.map((part) =>
    typeof part === "number" ? `entry ${part + 1}` : String(part).replace(/[A-Z]/g, " $&").toLowerCase(),
  );
  const name = nameOfSetting(key);
  const where = [name[0].toUpperCase() + name.slice(1), ...place].join(", ");
  throw new Refusal("validation_failed", `${where}: ${issue.message}`);
}
