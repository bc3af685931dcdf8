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
import { DepartmentList, DesignationList, TaskSubStatusList } from "./lists/NameListEditor";
import { MasterDataView } from "./masterData/MasterDataView";
import { ClientPortalPage } from "./modules/ClientPortalPage";
import { ModulesPage } from "./modules/ModulesPage";
import { NotificationsView } from "./notifications/NotificationsView";
import { RolesPage } from "./roles/RolesPage";
import { SettingsPageLayout } from "./SettingsPageLayout";
import { type SettingsPageId, useSettingsPageHeading } from "./settingsPages";
import { SyncDebugView } from "./sync/SyncDebugView";

/** The pages' contents, below the header that `SettingsPageLayout` renders. */
const PAGE_COMPONENTS: { [Page in SettingsPageId]?: ComponentType } = {
  "access-controls": AccessControlsView,
  departments: DepartmentList,
  "task-sub-status": TaskSubStatusList,
  "recurring-tasks": RecurringTasksView,
  "business-hours": BusinessHoursPage,
  designations: DesignationList,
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
  // This page renders its own layout, because the editor for a role has another header.
  if (page === "roles") return <RolesPage />;
  const PageComponent = PAGE_COMPONENTS[page as SettingsPageId];
  return (
    <SettingsPageLayout page={page}>
      {PageComponent ? <PageComponent /> : <PagePlaceholder page={page} />}
    </SettingsPageLayout>
  );
}

function PagePlaceholder({ page }: { page: string }) {
  const { title, hue } = useSettingsPageHeading(page);
  return <EmptyState size="lg" icon={Settings} hue={hue} title={`${title} settings will appear here.`} />;
}
