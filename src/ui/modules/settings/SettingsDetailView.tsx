import { Settings } from "lucide-react";
import type { ComponentType } from "react";
import { EmptyState } from "@/ui/kit/EmptyState";
import { NoticeManagement } from "@/ui/modules/notices/NoticeManagement";
import { BusinessHoursPage } from "./businessHours/BusinessHoursPage";
import { PasswordManagerView } from "./catalogues/PasswordManagerView";
import { ServiceCategoryView } from "./catalogues/ServiceCategoryView";
import { HolidaysPage } from "./leave/HolidaysPage";
import { LeavePolicyPage } from "./leave/LeavePolicyPage";
import { Departments, Designations } from "./lists/NameList";
import { headingOf, type SettingsPageId } from "./pages";
import { RolesPage } from "./roles/RolesPage";
import { SettingsFrame } from "./SettingsFrame";

/** What stands in the frame of each page. */
const CONTENTS: { [Page in SettingsPageId]?: ComponentType } = {
  departments: Departments,
  "business-hours": BusinessHoursPage,
  designations: Designations,
  holidays: HolidaysPage,
  leaves: LeavePolicyPage,
  "password-manager": PasswordManagerView,
  "service-category": ServiceCategoryView,
  "notice-management": NoticeManagement,
};

export function SettingsDetailView({ page }: { page: string }) {
  // Its editor takes the place of the frame as well.
  if (page === "roles") return <RolesPage />;
  const Content = CONTENTS[page as SettingsPageId];
  return (
    <SettingsFrame page={page}>{Content ? <Content /> : <NothingYet {...headingOf(page)} />}</SettingsFrame>
  );
}

const NothingYet = ({ title, hue }: ReturnType<typeof headingOf>) => (
  <EmptyState size="lg" icon={Settings} hue={hue} title={`${title} settings will appear here.`} />
);
