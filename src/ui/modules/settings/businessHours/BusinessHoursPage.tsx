import { useSettingQuery } from "@/ui/data/settings";
import { QueryState } from "@/ui/records/QueryState";
import { OfficeLocationCard } from "./OfficeLocationCard";
import { PunchOutRuleCard } from "./PunchOutRuleCard";
import { ShiftsCard } from "./ShiftsCard";
import { WeeklyOffCard } from "./WeeklyOffCard";

export const BusinessHoursPage = () => (
  <QueryState query={useSettingQuery("shifts")} noun="business hours">
    <div className="grid max-w-275 shrink-0 grid-cols-2 items-start gap-3 *:max-w-none *:first:col-span-full *:nth-3:row-span-2 enlarged:grid-cols-1">
      <ShiftsCard />
      <WeeklyOffCard />
      <PunchOutRuleCard />
      <OfficeLocationCard />
    </div>
  </QueryState>
);
