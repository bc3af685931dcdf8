import { Repeat } from "lucide-react";
import { useSetting, useSettingQuery } from "@/ui/data/settings";
import { AppliesToFirmNote } from "@/ui/modules/settings/AppliesToFirmNote";
import { changeSettingOrShowError } from "@/ui/modules/settings/changeSettingOrShowError";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { SwitchRow } from "@/ui/modules/settings/SwitchRow";
import { QueryState } from "@/ui/records/QueryState";

export function RecurringTasksView() {
  const { enabled } = useSetting("compliance_auto_tasks");
  return (
    <QueryState query={useSettingQuery("compliance_auto_tasks")} noun="settings">
      <SettingsCard
        title="Recurring service tasks"
        subtitle="How each month's compliance work becomes tasks."
        icon={Repeat}
        hue="orange"
      >
        <SwitchRow
          label="Create this month's tasks automatically"
          description={
            "Every morning, each active client gets a task for every service period due this month, assigned to the " +
            "people on its Assignee tab. Earlier months and periods before a service's Start from are never created. " +
            'When off, use "Trigger all due this month" on each client\'s Recurring tab.'
          }
          checked={enabled}
          onCheckedChange={(isOn) =>
            changeSettingOrShowError("compliance_auto_tasks", () => ({ enabled: isOn }))
          }
        />
      </SettingsCard>
      <AppliesToFirmNote>
        Applies to your whole organization. Tasks are created around 6 AM.
      </AppliesToFirmNote>
    </QueryState>
  );
}
