import { CONVERTED_STAGE, LOST_STATUS } from "./leads";

/** The type and the default of each setting of the firm. `contract/settings.ts` has the schemas. */

export interface Shift {
  id: string;
  name: string;
  /** Such as "09:30". If `endTime` isn't later than `startTime`, the shift ends on the next day. */
  startTime: string;
  endTime: string;
  graceMinutes: number;
  /** True for exactly one of the firm's shifts. */
  isDefault: boolean;
}
export interface BusinessHours {
  start: string;
  end: string;
  graceMinutes: number;
}
export interface TimesheetPunchOutRule {
  enabled: boolean;
  minHours: number;
}
export interface OfficeLocation {
  lat: number;
  lng: number;
  address: string | null;
  radiusMeters: number;
}
export interface Holiday {
  date: string;
  name: string;
}
/** Days per year. Leave without pay (`lwp`) isn't limited. */
export interface LeavePolicy {
  casual: number;
  sick: number;
  earned: number;
  lwp: number;
}
export interface AccessControlSettings {
  clientAccessRestriction: "assigned" | "all";
  leadsAccessRestriction: "assigned" | "all";
  taskAccessRestriction: "assigned" | "all";
  taskCompletionRestriction: "compliance" | "none";
  whatsappContacts: "primary" | "all";
  emailContacts: "primary" | "all";
  passwordMasking: boolean;
}
export interface NotificationPrefs {
  taskEmailEnabled: boolean;
  reimbursementToUser: boolean;
  leaveToUser: boolean;
  dscLicenseToUser: boolean;
  invoiceReminderToUser: boolean;
  dailyDigestToUser: boolean;
}
export interface TeamGroup {
  id: string;
  name: string;
  groupId?: string;
}
export interface ColoredOption {
  label: string;
  /** Such as "#5a6373". */
  color: string;
}
export interface StageOption extends ColoredOption {
  /** Whether the option always stays at the start or the end of its list. */
  pinned: boolean;
}
/** Modules without an entry are switched on. */
export type ModuleSwitches = Record<string, boolean>;
export type PortalTabAccess = Record<string, boolean>;

export const DEFAULT_BUSINESS_HOURS: BusinessHours = { start: "09:30", end: "18:30", graceMinutes: 15 };
export const DEFAULT_TIMESHEET_PUNCH_OUT_RULE: TimesheetPunchOutRule = { enabled: false, minHours: 8 };

/** The default options of picklists. Users who may manage settings can also add an option while choosing one. */
export const PICKLIST_DEFAULTS = {
  departments: ["Compliance", "Audit", "Direct Tax", "Accounts"],
  designations: [
    "Partner",
    "Manager",
    "Senior Associate",
    "Associate",
    "Senior Accountant",
    "Articleship Trainee",
  ],
  billing_frequency: ["Monthly", "Quarterly", "Half Yearly", "Yearly", "One-Time"],
  service_tax_rates: [
    "GST 18%",
    "GST 5%",
    "GST 0%",
    "VAT 5%",
    "Exempt from GST",
    "Non GST Supply",
    "Zero Rated Supply",
    "Out of Scope",
  ],
  service_exemption_reasons: [
    "Exempt",
    "Exempt from GST",
    "Non GST Supply",
    "Zero Rated Supply",
    "Out of Scope",
  ],
  business_entities: [
    "Individual",
    "Sole Proprietorship",
    "Partnership Firm",
    "Limited Liability Partnership (LLP)",
    "Private Limited Company",
    "Domestic Companies",
    "Trust",
    "Hindu Undivided Family (HUF)",
  ],
  client_sources: ["Referral", "Website", "Walk-in", "Campaign", "Converted lead"],
  lead_sources: ["Referral", "Website", "Walk-in", "Campaign", "Cold call", "Social media"],
  lead_deal_types: ["Annual retainer", "One-time assignment", "Audit", "Registration", "Advisory"],
  lead_lost_reasons: [
    "Fee too high",
    "Chose another firm",
    "No response",
    "Service not offered",
    "Not a fit for the firm",
  ],
  contact_din_statuses: ["Active", "Disqualified", "Deactivated", "Surrendered"],
  contact_states: [
    "Andhra Pradesh",
    "Delhi",
    "Gujarat",
    "Karnataka",
    "Maharashtra",
    "Tamil Nadu",
    "Telangana",
    "Uttar Pradesh",
    "West Bengal",
  ],
  employee_id_proof_types: ["Aadhar", "PAN", "Passport", "Driving License"],
  genders: ["Male", "Female", "Other"],
  marital_statuses: ["Single", "Married"],
  blood_groups: ["A+", "A-", "B+", "B-", "O+", "O-", "AB+", "AB-"],
  education_levels: ["B.Com", "M.Com", "CA", "CS", "CMA", "MBA"],
} satisfies Record<string, string[]>;
export type PicklistKey = keyof typeof PICKLIST_DEFAULTS;

/** The option lists of the company registers, in the order in which the settings show them. */
const secretarialListNames = [
  "states",
  "salutations",
  "director_categories",
  "executive_statuses",
  "charge_natures",
  "sbo_particulars",
  "annual_return_forms",
  "allot_types",
  "transfer_types",
  "security_types",
  "shareholder_types",
  "director_events",
  "designations",
  "meeting_types",
  "cert_events",
  "amend_types",
  "ro_scopes",
  "charge_events",
  "charge_kinds",
  "depositories",
] as const;
export type SecretarialListKey = `secretarial_${(typeof secretarialListNames)[number]}`;
export const secretarialListKeys = secretarialListNames.map((id) => `secretarial_${id}` as const);

/** The colour of an option that a user adds in a picklist. */
export const NEW_OPTION_COLOR = "#5a6373";

/** The colours of options that users add in the settings, in this order. */
const STATUS_COLOR_PALETTE = [
  NEW_OPTION_COLOR,
  "#2449b8",
  "#9a5b12",
  "#6b4fbb",
  "#0f7a55",
  "#c23b3b",
  "#0f8a8a",
];
/** The colour of the next option in a list that already has `optionCount` options. */
export const nextOptionColor = (optionCount: number): string =>
  STATUS_COLOR_PALETTE[optionCount % STATUS_COLOR_PALETTE.length];

const DEFAULT_SLA_STATUSES: ColoredOption[] = [
  { label: "Active", color: "#0f7a55" },
  { label: "Renewed", color: "#2449b8" },
  { label: "Expired", color: "#c23b3b" },
  { label: "Terminated", color: NEW_OPTION_COLOR },
];

const DEFAULT_LEAD_STAGES: StageOption[] = [
  { label: "New Lead", color: "#2449b8", pinned: true },
  { label: "Proposal Sent", color: "#a35a06", pinned: false },
  { label: "Negotiation", color: "#6b3fc9", pinned: false },
  { label: CONVERTED_STAGE, color: "#0f7a55", pinned: true },
];
const DEFAULT_LEAD_STATUSES: StageOption[] = [
  { label: "Open", color: "#2449b8", pinned: true },
  { label: LOST_STATUS, color: "#c23b3b", pinned: true },
];

/** The values that apply until the firm stores its own. */
export const SETTING_DEFAULTS = {
  ...PICKLIST_DEFAULTS,
  /** Null means that only the options in `SECRETARIAL_MASTER_LISTS` apply. */
  ...(Object.fromEntries(secretarialListKeys.map((key) => [key, null])) as Record<
    SecretarialListKey,
    string[] | null
  >),
  sla_status: DEFAULT_SLA_STATUSES,
  /** Without shifts, there is one shift with the business hours. */
  shifts: [] as Shift[],
  business_hours: DEFAULT_BUSINESS_HOURS,
  /** 0 is Sunday. */
  weekly_off_days: [0],
  timesheet_punch_out_rule: DEFAULT_TIMESHEET_PUNCH_OUT_RULE,
  office_location: null as OfficeLocation | null,
  holidays: [] as Holiday[],
  leave_policy: { casual: 12, sick: 8, earned: 15, lwp: 0 } as LeavePolicy,
  task_sub_status: [] as ColoredOption[],
  "modules.enabled": {} as ModuleSwitches,
  /** Null means that each tab has its `defaultEnabled` from `PORTAL_TAB_CATALOG`. */
  "client_portal.access": null as PortalTabAccess | null,
  access_controls: {
    clientAccessRestriction: "all",
    leadsAccessRestriction: "all",
    taskAccessRestriction: "assigned",
    taskCompletionRestriction: "none",
    whatsappContacts: "primary",
    emailContacts: "primary",
    passwordMasking: true,
  } as AccessControlSettings,
  compliance_auto_tasks: { enabled: false },
  notification_chat: {
    taskEmailEnabled: true,
    reimbursementToUser: true,
    leaveToUser: true,
    dscLicenseToUser: true,
    invoiceReminderToUser: true,
    dailyDigestToUser: true,
  } as NotificationPrefs,
  group_manager_groups: [] as TeamGroup[],
  lead_pipeline_stages: DEFAULT_LEAD_STAGES,
  lead_statuses: DEFAULT_LEAD_STATUSES,
  /** The labels for the fields of `LeadScore`, in the same order. */
  lead_score_labels: ["Source Quality", "Response Time", "Business Size", "Engagement"],
};
export type SettingKey = keyof typeof SETTING_DEFAULTS;
export type SettingValue<K extends SettingKey> = (typeof SETTING_DEFAULTS)[K];

/** Returns the stored value, or the default if there is none. Missing fields of an object also get their defaults. */
export function settingOrDefault<K extends SettingKey>(key: K, stored: unknown): SettingValue<K> {
  const defaultValue: unknown = SETTING_DEFAULTS[key];
  const isObject = typeof defaultValue === "object" && defaultValue !== null && !Array.isArray(defaultValue);
  return (
    isObject ? { ...defaultValue, ...(stored as object) } : (stored ?? defaultValue)
  ) as SettingValue<K>;
}
