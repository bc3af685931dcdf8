import { own, table } from "./table";

export interface SettingRecord {
  id: string;
  key: string;
  /** Null for the firm's own setting, which all its members share. */
  userId: string | null;
  value: unknown;
  /** What it was until the end of a day, oldest first: for the setting by which past days are judged. */
  earlier?: { until: string; value: unknown }[];
}

/** A secret about some record. It belongs to who stored it. */
export interface SecretRecord {
  id: string;
  userId: string;
  ownerType: string;
  ownerId: string;
  label: string;
  sealed: string;
}

export const settingsTables = {
  settings: table(own<SettingRecord>(), {
    noun: "setting",
    find: ["key"],
    order: "key",
    resource: "settings",
  }),
  secrets: table(own<SecretRecord>(), {
    sight: { people: ["userId"] },
    noun: "secret",
    name: "label",
    find: ["userId"],
    order: "label",
    resource: null,
  }),
};
