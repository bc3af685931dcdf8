import { serverOnly, table } from "./table";

export interface SettingRecord {
  id: string;
  key: string;
  /** Null for a setting of the whole firm. */
  userId: string | null;
  value: unknown;
  /**
   * Earlier values, the oldest first, each with the last day on which it applied. Only for settings that past days are
   * judged by, such as the weekly days off.
   */
  earlier?: { until: string; value: unknown }[];
}

/** A secret text that a user has stored for a record. Only this user may see it. */
export interface SecretRecord {
  id: string;
  userId: string;
  ownerType: string;
  ownerId: string;
  label: string;
  sealed: string;
}

export const settingsTables = {
  settings: table(serverOnly<SettingRecord>(), {
    noun: "setting",
    indexes: ["key"],
    order: "key",
    resource: "settings",
  }),
  secrets: table(serverOnly<SecretRecord>(), {
    visibility: { staffFields: ["userId"] },
    noun: "secret",
    name: "label",
    indexes: ["userId"],
    order: "label",
    resource: null,
  }),
};
