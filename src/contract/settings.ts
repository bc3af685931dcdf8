import {
  PICKLIST_DEFAULTS,
  type SettingKey,
  type SettingValue,
  secretarialListKeys,
} from "./choices/settings";
import {
  anyValue,
  boolean,
  date,
  emptyOutputSchema,
  inParts,
  integer,
  listOf,
  madeOf,
  mapOf,
  matching,
  number,
  object,
  oneOf,
  type Read,
  type Shape,
  text,
  timeOfDay,
} from "./fields";
import { get, post } from "./operation";

/** Selects can't offer an empty name. */
const name = () => matching(/\S/, "Fill this in.");
const names = listOf(name());
const minutes = () => number({ min: 0, max: 120 });
const coloredOption = { label: name(), color: matching(/^#[0-9a-f]{6}$/i, "This is no colour.") };
const stages = listOf(object({ ...coloredOption, pinned: boolean() }));

const shapesOf = <Key extends string>(keys: readonly Key[]) =>
  Object.fromEntries(keys.map((key) => [key, names])) as Record<Key, typeof names>;

const wholeShapes: { [K in SettingKey]: Shape<SettingValue<K>> } = {
  ...shapesOf(Object.keys(PICKLIST_DEFAULTS) as (keyof typeof PICKLIST_DEFAULTS)[]),
  ...shapesOf(secretarialListKeys),
  sla_status: listOf(object(coloredOption)),
  shifts: listOf(
    object({
      id: text({ min: 1, max: 100 }),
      name: name(),
      startTime: timeOfDay(),
      endTime: timeOfDay(),
      graceMinutes: minutes(),
      isDefault: boolean(),
    }),
  ),
  business_hours: object({ start: timeOfDay(), end: timeOfDay(), graceMinutes: minutes() }),
  weekly_off_days: listOf(integer({ min: 0, max: 6 })),
  timesheet_punch_out_rule: object({ enabled: boolean(), minHours: number({ min: 0.5, max: 24 }) }),
  office_location: object({
    lat: number(),
    lng: number(),
    address: text().nullable(),
    radiusMeters: number(),
  }).nullable(),
  holidays: listOf(object({ date: date(), name: name() })),
  leave_policy: object({ casual: number(), sick: number(), earned: number(), lwp: number() }),
  task_sub_status: listOf(object(coloredOption)),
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
  group_manager_groups: listOf(object({ id: text({ min: 1 }), name: name(), groupId: text().optional() })),
  lead_pipeline_stages: stages,
  lead_statuses: stages,
  lead_score_labels: listOf(name(), { min: 4, max: 4 }),
};

/** What each key may hold. An object may be stored in part; names that aren't among the keys hold anything. */
export const settingShapes = new Map<string, Shape>(
  Object.entries(wholeShapes).map(([key, shape]) => [key, inParts(shape)]),
);

/** The firm's settings by key. What a key holds belongs to the screens that read and write it. */
export const settingsListOutputSchema = mapOf(anyValue());
export type TenantSettings = Read<typeof settingsListOutputSchema>;

export const setSettingInputSchema = object({
  key: text({ min: 1, max: 200 }),
  /** "tenant" is shared by the whole firm, "user" belongs to the signed-in user alone. */
  scope: oneOf(["tenant", "user"]),
  /** The whole new value: it replaces the stored one. */
  value: anyValue(),
  madeOf: madeOf(),
});

export const settingsOperations = {
  "settings.list": get("/v1/settings", emptyOutputSchema, settingsListOutputSchema),
  "settings.set": post("/v1/settings", setSettingInputSchema, emptyOutputSchema),
};
