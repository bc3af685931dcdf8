import { Timer } from "lucide-react";
import { DEFAULT_TIMESHEET_PUNCH_OUT_RULE } from "@/contract/constants/settings";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { CardForm } from "@/ui/modules/settings/CardForm";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { SwitchRow } from "@/ui/modules/settings/SwitchRow";
import { useSettingForm } from "@/ui/modules/settings/useSettingForm";
import { fieldsFromDefaults } from "@/ui/records/fieldsFor";
import { NumberField } from "@/ui/records/RecordFields";

const ruleFields = fieldsFromDefaults(DEFAULT_TIMESHEET_PUNCH_OUT_RULE);

export function PunchOutRuleCard() {
  const { form, save, isSaving } = useSettingForm(
    "timesheet_punch_out_rule",
    ruleFields,
    "Punch-out rule saved",
  );
  const { enabled, minHours } = form.values;
  function submit() {
    if (minHours >= 0.5 && minHours <= 24) return save();
    const invalidHours = { title: "Invalid hours", body: "Enter between 0.5 and 24 hours." };
    useToastStore.getState().push({ ...invalidHours, tone: "danger" });
  }
  return (
    <SettingsCard
      title="Timesheet Before Punch-out"
      subtitle="Employees must log their timesheet hours before they can punch out. Admins are exempt."
      icon={Timer}
      hue="blue"
    >
      <CardForm variant="secondary" onSave={submit} isSaving={isSaving}>
        <SwitchRow
          label="Require minimum timesheet hours"
          description="Punch-out is blocked until today's logs reach this total."
          checked={enabled}
          onCheckedChange={(isOn) => form.set({ enabled: isOn })}
        />
        <NumberField
          form={form}
          name="minHours"
          label="Minimum hours per day"
          disabled={!enabled}
          min={0.5}
          max={24}
          step={0.5}
          className="max-w-50 px-3.5 pb-3.5"
        />
      </CardForm>
    </SettingsCard>
  );
}
