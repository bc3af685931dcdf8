import { Download, History } from "lucide-react";
import { useState } from "react";
import type { Task } from "@/contract/tasks";
import { financialYearOf } from "@/rules/calendar/financialYear";
import {
  CATEGORY_TO_TAB,
  COMPLIANCE_TABS,
  DEFAULT_TAB,
  TAB_TO_CATEGORY,
} from "@/rules/compliance/complianceTabs";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { SearchField } from "@/ui/kit/fields/SearchField";
import { Icon } from "@/ui/kit/Icon";
import { ModuleTabs } from "@/ui/kit/ModuleTabs";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { useToday } from "@/ui/kit/useToday";
import { OwnTasksNote } from "@/ui/modules/tasks/OwnTasksNote";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { useTabState } from "@/ui/navigation/useTabState";
import { FinancialYearSwitcher } from "@/ui/records/FinancialYearSwitcher";
import { ComplianceCalendarView } from "./ComplianceCalendarView";
import { ComplianceCategoryTable } from "./ComplianceCategoryTable";

/** The statutory filings of all clients: a calendar of due dates, and a table for each category. */
export function ComplianceModuleView() {
  const [tab, setTab] = useTabState("tab", DEFAULT_TAB);
  const [year, setYear] = useStateWithDefault(financialYearOf(useToday()));
  const [search, setSearch] = useState("");
  const category = TAB_TO_CATEGORY.get(tab);

  function showFilings({ serviceCategory = "", businessName = "" }: Task) {
    setSearch(businessName);
    setTab(CATEGORY_TO_TAB.get(serviceCategory) ?? DEFAULT_TAB);
  }

  return (
    <>
      <ModuleTabs aria-label="Compliance" items={COMPLIANCE_TABS} value={tab} onValueChange={setTab} />
      <ScreenBody key={tab}>
        {tab !== "logs" && <OwnTasksNote />}
        {tab === "calendar" && <ComplianceCalendarView onTaskSelect={showFilings} />}
        {category && (
          <>
            <div className="flex shrink-0 flex-wrap items-start gap-2">
              <SearchField
                value={search}
                onChange={setSearch}
                placeholder="Search by GSTIN, Legal Name, Form Name"
                width={320}
              />
              <Button size="lg" onClick={() => showComingSoonToast("Download utility")}>
                Download Utility
              </Button>
              <Button size="lg" onClick={() => showComingSoonToast("Export XLS")}>
                <Icon icon={Download} size={14} />
                XLS
              </Button>
              <div className="ml-auto flex flex-wrap items-start gap-2">
                <FinancialYearSwitcher year={year} onChange={setYear} />
                <Button size="lg" onClick={() => showComingSoonToast("Sync status")}>
                  Sync Status
                </Button>
                <div className="text-center">
                  <Button size="lg" onClick={() => showComingSoonToast("Free sync")}>
                    Free Sync
                  </Button>
                  <p className="text-micro text-success">Once in 14 days</p>
                </div>
              </div>
            </div>
            <ComplianceCategoryTable category={category} fy={year} search={search} />
          </>
        )}
        {tab === "logs" && (
          <EmptyState
            icon={History}
            title="Sync Logs"
            description="Filings, status and sync history for this compliance area will appear here."
          />
        )}
      </ScreenBody>
    </>
  );
}
