import { Calendar } from "lucide-react";
import { useState } from "react";
import { changeSetting, useSetting } from "@/ui/data/settings";
import { CardForm } from "@/ui/modules/settings/CardForm";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { SwitchRow } from "@/ui/modules/settings/SwitchRow";
import { useSaving } from "@/ui/records/useSaving";

const SATURDAY = 6;

export function WeeklyOffCard() {
  const isSaturdayOffStored = useSetting("weekly_off_days").includes(SATURDAY);
  const [isSaturdayOff = isSaturdayOffStored, setIsSaturdayOff] = useState<boolean>();
  const { save, isSaving } = useSaving(
    () =>
      changeSetting("weekly_off_days", (days) => {
        const otherDays = days.filter((day) => day !== SATURDAY);
        return isSaturdayOff ? [...otherDays, SATURDAY] : otherDays;
      }),
    {
      successMessage: "Weekly off days saved",
      errorTitle: "Could not save",
      close: () => setIsSaturdayOff(undefined),
    },
  );
  return (
    <SettingsCard title="Weekly Off" subtitle="Days nobody is expected to work" icon={Calendar} hue="pink">
      <CardForm variant="secondary" onSave={save} isSaving={isSaving}>
        <SwitchRow
          label="Also treat Saturday as a week off"
          description="Sunday is always a week off — this adds Saturday too."
          checked={isSaturdayOff}
          onCheckedChange={setIsSaturdayOff}
        />
      </CardForm>
    </SettingsCard>
  );
}
