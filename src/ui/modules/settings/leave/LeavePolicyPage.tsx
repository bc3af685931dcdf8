import { Plane } from "lucide-react";
import { SETTING_DEFAULTS } from "@/contract/constants/settings";
import { useSettingQuery } from "@/ui/data/settings";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import { CardForm } from "@/ui/modules/settings/CardForm";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { useSettingForm } from "@/ui/modules/settings/useSettingForm";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFromDefaults } from "@/ui/records/fieldsFor";
import { QueryState } from "@/ui/records/QueryState";
import { NumberField } from "@/ui/records/RecordFields";

const policyFields = fieldsFromDefaults(SETTING_DEFAULTS.leave_policy);

export const LeavePolicyPage = () => (
  <QueryState query={useSettingQuery("leave_policy")} noun="the leave policy">
    <PolicyCard />
  </QueryState>
);

function PolicyCard() {
  const { form, save, isSaving } = useSettingForm("leave_policy", policyFields, "Leave policy saved");
  return (
    <SettingsCard title="Leave Policy" subtitle="Days each employee gets per year" icon={Plane} hue="teal">
      <CardForm onSave={save} isSaving={isSaving}>
        <div className="p-3.5">
          <FieldGrid>
            <NumberField form={form} name="casual" label="Casual Leave (days/year)" step="any" />
            <NumberField form={form} name="sick" label="Sick Leave (days/year)" step="any" />
            <NumberField form={form} name="earned" label="Earned Leave (days/year)" step="any" />
            <FormField label="Leave Without Pay">
              <Input disabled value="Uncapped" />
            </FormField>
          </FieldGrid>
        </div>
      </CardForm>
    </SettingsCard>
  );
}
