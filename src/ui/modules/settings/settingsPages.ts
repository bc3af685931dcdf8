import {
  BadgeCheck,
  Bell,
  Building2,
  Calendar,
  Clock,
  Database,
  Globe,
  Key,
  Layers,
  LayoutGrid,
  ListChecks,
  Lock,
  type LucideIcon,
  Megaphone,
  Plane,
  RefreshCw,
  Settings,
  ShieldCheck,
  UserPlus,
  Users,
} from "lucide-react";
import { financialYearOf, fyLabel } from "@/rules/calendar/financialYear";
import type { HueName } from "@/ui/kit/hues";
import { useToday } from "@/ui/kit/useToday";

interface SettingsPage {
  /** The page's name in the settings' start page. */
  label: string;
  /** For a page whose title contains more than its label, such as the current financial year. */
  getTitle?: (today: string) => string;
  icon?: LucideIcon;
  hue?: HueName;
  description?: string;
}

const PAGE_DEFINITIONS = {
  roles: {
    label: "Roles",
    icon: ShieldCheck,
    hue: "purple",
    description: "What each role can see and do",
  },
  "task-permission": { label: "Task Permission" },
  "access-controls": {
    label: "Access Controls",
    icon: Lock,
    hue: "red",
    description: "Sign-in and data access restrictions",
  },
  designations: {
    label: "Designations",
    icon: BadgeCheck,
    hue: "teal",
    description: "Job titles offered on employee profiles",
  },
  departments: {
    label: "Departments",
    icon: Building2,
    hue: "blue",
    description: "Departments your team is organised into",
  },
  "task-sub-status": {
    label: "Task Sub-status",
    icon: ListChecks,
    hue: "orange",
    description: "Extra statuses a task can carry",
  },
  "recurring-tasks": { label: "Recurring Tasks" },
  "business-hours": {
    label: "Business Hours",
    icon: Clock,
    hue: "blue",
    description: "Shifts, weekly offs and the office location",
  },
  holidays: {
    label: "Holiday List",
    getTitle: (today) => `Holiday List — ${fyLabel(financialYearOf(today))}`,
    icon: Calendar,
    hue: "pink",
    description: "Days the office is closed this year",
  },
  leaves: {
    label: "Leaves",
    icon: Plane,
    hue: "teal",
    description: "Leave allowance per employee each year",
  },
  "leads-custom": {
    label: "Leads",
    icon: UserPlus,
    hue: "orange",
    description: "Pipeline stages, statuses, sources and more",
  },
  "group-manager": {
    label: "Group Manager",
    icon: Users,
    hue: "teal",
    description: "Groups of team members and their managers",
  },
  "password-manager": {
    label: "Password Manager",
    icon: Key,
    hue: "red",
    description: "Default portals for client passwords",
  },
  "service-category": {
    label: "Service Category",
    icon: Layers,
    hue: "pink",
    description: "Categories services are grouped under",
  },
  "notice-management": {
    label: "Notice Management",
    icon: Megaphone,
    hue: "orange",
    description: "Notices posted on the home notice board",
  },
  notifications: {
    label: "Notifications",
    icon: Bell,
    hue: "amber",
    description: "Which events send chat notifications",
  },
  "master-data": {
    label: "Master Data",
    icon: Database,
    hue: "blue",
    description: "Dropdown lists used across the app",
  },
  "email-integration": { label: "Email Integration" },
  "email-templates": { label: "Email Templates" },
  utility: { label: "Utility" },
  modules: {
    label: "Modules",
    icon: LayoutGrid,
    hue: "purple",
    description: "Turn modules on or off for the whole firm",
  },
  "client-portal-access": {
    label: "Client Portal Access",
    icon: Globe,
    hue: "blue",
    description: "What clients see in their portal",
  },
  "onboarding-imports": { label: "Onboarding Imports" },
  "sync-debug": {
    label: "Offline Sync (Debug)",
    icon: RefreshCw,
    hue: "amber",
    description: "Offline queue and sync diagnostics",
  },
} satisfies Record<string, SettingsPage>;
export type SettingsPageId = keyof typeof PAGE_DEFINITIONS;

export const SETTINGS_PAGES: Record<SettingsPageId, SettingsPage> = PAGE_DEFINITIONS;

/** Returns what the header of a page shows. The title of an unknown page is its id. */
export function useSettingsPageHeading(id: string) {
  const today = useToday();
  const definition: SettingsPage | undefined = Object.hasOwn(PAGE_DEFINITIONS, id)
    ? PAGE_DEFINITIONS[id as SettingsPageId]
    : undefined;
  const { label = id, getTitle, icon = Settings, hue = "blue", description } = definition ?? {};
  return { title: getTitle?.(today) ?? label, icon, hue, description } as const;
}

export const SETTINGS_GROUPS: readonly { label: string; pages: readonly SettingsPageId[] }[] = [
  {
    label: "Roles & permissions",
    pages: ["roles", "task-permission", "access-controls", "designations", "departments"],
  },
  { label: "Task Module", pages: ["task-sub-status", "recurring-tasks"] },
  { label: "Attendance & Leaves", pages: ["business-hours", "holidays", "leaves"] },
  {
    label: "Customization",
    pages: [
      "leads-custom",
      "group-manager",
      "password-manager",
      "service-category",
      "notice-management",
      "notifications",
      "master-data",
    ],
  },
  { label: "Integrations", pages: ["email-integration", "email-templates", "utility"] },
  { label: "Modules", pages: ["modules", "client-portal-access", "onboarding-imports"] },
  { label: "Developer", pages: ["sync-debug"] },
];
