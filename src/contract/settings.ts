import {
  PICKLIST_DEFAULTS,
  type SettingKey,
  type SettingValue,
  secretarialListKeys,
} from "./constants/settings";
import {
  anyValue,
  boolean,
  date,
  emptyOutputSchema,
  type Infer,
  integer,
  listOf,
  madeOf,
  mapOf,
  number,
  object,
  oneOf,
  type Schema,
  text,
  textMatching,
  timeOfDay,
  withOptionalFields,
} from "./fields";
import { get, post } from "./operation";

/** Select fields can't show an empty option. */
const nonBlankText = () => textMatching(/\S/, "Fill this in.");
const nonBlankTexts = listOf(nonBlankText());
const graceMinutesSchema = () => number({ min: 0, max: 120 });
const coloredOptionFields = {
  label: nonBlankText(),
  color: textMatching(/^#[0-9a-f]{6}$/i, "This isn't a valid colour."),
};
const stageOptions = listOf(object({ ...coloredOptionFields, pinned: boolean() }));

const nonBlankTextsByKey = <Key extends string>(keys: readonly Key[]) =>
  Object.fromEntries(keys.map((key) => [key, nonBlankTexts])) as Record<Key, typeof nonBlankTexts>;

const completeSchemas: { [K in SettingKey]: Schema<SettingValue<K>> } = {
  ...nonBlankTextsByKey(Object.keys(PICKLIST_DEFAULTS) as (keyof typeof PICKLIST_DEFAULTS)[]),
  ...nonBlankTextsByKey(secretarialListKeys),
  sla_status: listOf(object(coloredOptionFields)),
  shifts: listOf(
    object({
      id: text({ min: 1, max: 100 }),
      name: nonBlankText(),
      startTime: timeOfDay(),
      endTime: timeOfDay(),
      graceMinutes: graceMinutesSchema(),
      isDefault: boolean(),
    }),
  ),
  business_hours: object({ start: timeOfDay(), end: timeOfDay(), graceMinutes: graceMinutesSchema() }),
  weekly_off_days: listOf(integer({ min: 0, max: 6 })),
  timesheet_punch_out_rule: object({ enabled: boolean(), minHours: number({ min: 0.5, max: 24 }) }),
  office_location: object({
    lat: number(),
    lng: number(),
    address: text().nullable(),
    radiusMeters: number(),
  }).nullable(),
  holidays: listOf(object({ date: date(), name: nonBlankText() })),
  leave_policy: object({ casual: number(), sick: number(), earned: number(), lwp: number() }),
  task_sub_status: listOf(object(coloredOptionFields)),
  "modules.enabled": mapOf(boolean()),
  "client_portal.access": mapOf(boolean()),
  access_controls: object({
    clientAccessRestriction: oneOf(["assigned", "all"]),
    leadsAccessRestriction: oneOf(["assigned", "all"]),
    taskAccessRestriction: oneOf(["assigned", "all"]),
    taskCompletionRestriction: oneOf(["compliance", "none"]),
    whatsappContacts: oneOf(["primary", "all"]),
    emailContacts: oneOf(["primary", "all"]),
    passwordMasking: boolean(),
  }),
  compliance_auto_tasks: object({ enabled: boolean() }),
  notification_chat: object({
    taskEmailEnabled: boolean(),
    reimbursementToUser: boolean(),
    leaveToUser: boolean(),
    dscLicenseToUser: boolean(),
    invoiceReminderToUser: boolean(),
    dailyDigestToUser: boolean(),
  }),
  group_manager_groups: listOf(
    object({ id: text({ min: 1 }), name: nonBlankText(), groupId: text().optional() }),
  ),
  lead_pipeline_stages: stageOptions,
  lead_statuses: stageOptions,
  lead_score_labels: listOf(nonBlankText(), { min: 4, max: 4 }),
};

/** The schemas of the stored values. Objects can be stored in part. Keys that aren't listed here accept any value. */
export const settingSchemas = new Map<string, Schema>(
  Object.entries(completeSchemas).map(([key, schema]) => [key, withOptionalFields(schema)]),
);

/** The stored settings by key. `settingOrDefault` adds the defaults. */
export const settingsListOutputSchema = mapOf(anyValue());
export type TenantSettings = Infer<typeof settingsListOutputSchema>;

export const setSettingInputSchema = object({
  key: text({ min: 1, max: 200 }),
  /** "tenant" settings apply to the whole firm, "user" settings only to the signed-in user. */
  scope: oneOf(["tenant", "user"]),
  /** Replaces the whole stored value. */
  value: anyValue(),
  madeOf: madeOf(),
});

export const settingsOperations = {
  "settings.list": get("/v1/settings", emptyOutputSchema, settingsListOutputSchema),
  "settings.set": post("/v1/settings", setSettingInputSchema, emptyOutputSchema),
};
