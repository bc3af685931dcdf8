import { Settings } from "lucide-react";
import type { ComponentType } from "react";
import { EmptyState } from "@/ui/kit/EmptyState";
import { NoticeManagement } from "@/ui/modules/notices/NoticeManagement";
import { AccessControlsView } from "./access/AccessControlsView";
import { RecurringTasksView } from "./access/RecurringTasksView";
import { BusinessHoursPage } from "./businessHours/BusinessHoursPage";
import { PasswordManagerView } from "./catalogues/PasswordManagerView";
import { ServiceCategoryView } from "./catalogues/ServiceCategoryView";
import { GroupManagerView } from "./groups/GroupManagerView";
import { LeadsCustomizationView } from "./leads/LeadsCustomizationView";
import { HolidaysPage } from "./leave/HolidaysPage";
import { LeavePolicyPage } from "./leave/LeavePolicyPage";
import { Departments, Designations, TaskSubStatuses } from "./lists/NameList";
import { MasterDataView } from "./masterData/MasterDataView";
import { ClientPortalPage } from "./modules/ClientPortalPage";
import { ModulesPage } from "./modules/ModulesPage";
import { NotificationsView } from "./notifications/NotificationsView";
import { type SettingsPageId, useHeading } from "./pages";
import { RolesPage } from "./roles/RolesPage";
import { SettingsFrame } from "./SettingsFrame";
import { SyncDebugView } from "./sync/SyncDebugView";

/** What stands in the frame of each page. */
const CONTENTS: { [Page in SettingsPageId]?: ComponentType } = {
  "access-controls": AccessControlsView,
  departments: Departments,
  "task-sub-status": TaskSubStatuses,
  "recurring-tasks": RecurringTasksView,
  "business-hours": BusinessHoursPage,
  designations: Designations,
  holidays: HolidaysPage,
  leaves: LeavePolicyPage,
  "leads-custom": LeadsCustomizationView,
  "group-manager": GroupManagerView,
  "password-manager": PasswordManagerView,
  "service-category": ServiceCategoryView,
  "notice-management": NoticeManagement,
  notifications: NotificationsView,
  "master-data": MasterDataView,
  modules: ModulesPage,
  "client-portal-access": ClientPortalPage,
  "sync-debug": SyncDebugView,
};

export function SettingsDetailView({ page }: { page: string }) {
  // Its editor takes the place of the frame as well.
  if (page === "roles") return <RolesPage />;
  const Content = CONTENTS[page as SettingsPageId];
  return <SettingsFrame page={page}>{Content ? <Content /> : <NothingYet page={page} />}</SettingsFrame>;
}

function NothingYet({ page }: { page: string }) {
  const { title, hue } = useHeading(page);
  return <EmptyState size="lg" icon={Settings} hue={hue} title={`${title} settings will appear here.`} />;
}
