import { Clock, Plus } from "lucide-react";
import { type Shift, settingOrDefault } from "@/contract/constants/settings";
import { applyBusinessHours } from "@/contract/shifts";
import {
  completeMergedShifts,
  hasDuplicateNames,
  withDefaultShift,
  withoutShift,
} from "@/rules/attendance/shiftChanges";
import { changeSetting, useSetting, useShifts } from "@/ui/data/settings";
import { Button } from "@/ui/kit/Button";
import { HUE_CYCLE } from "@/ui/kit/hues";
import { Icon } from "@/ui/kit/Icon";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { CardForm } from "@/ui/modules/settings/CardForm";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { fieldsFromDefaults } from "@/ui/records/fieldsFor";
import { useDraftForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";
import { ShiftFields } from "./ShiftFields";

const shiftsFields = fieldsFromDefaults<{ shifts: readonly Shift[] }>({ shifts: [] });

const createShift = (): Shift => ({
  id: crypto.randomUUID(),
  name: "",
  startTime: "09:00",
  endTime: "18:00",
  graceMinutes: 15,
  isDefault: false,
});

export function ShiftsCard() {
  const form = useDraftForm(shiftsFields, "setting shifts", { shifts: useShifts() });
  const { shifts } = form.values;
  const businessHours = useSetting("business_hours");

  const { save, isSaving } = useSaving(
    async () => {
      await changeSetting("shifts", (stored) => {
        const storedShifts = applyBusinessHours(stored, businessHours);
        const { shifts: merged = storedShifts } = form.changesToSetting({ shifts: storedShifts });
        const shifts = completeMergedShifts(storedShifts, merged);
        if (hasDuplicateNames(shifts))
          throw new Error("A colleague has just added a shift with the same name. Choose another name.");
        return shifts;
      });
      // The business hours are always those of the default shift, which another user may also have changed.
      await changeSetting("business_hours", (stored, settings) => {
        const shift = settingOrDefault("shifts", settings.shifts).find(({ isDefault }) => isDefault);
        if (!shift) return stored;
        return { start: shift.startTime, end: shift.endTime, graceMinutes: shift.graceMinutes };
      });
    },
    { successMessage: "Shifts saved", errorTitle: "Could not save shifts", form, close: form.discard },
  );

  function submit() {
    /** Returns for example `{ "shifts.0.name": "Shift Name", "shifts.1.name": "Shift Name" }`. */
    const labelInEachShift = (field: keyof Shift, label: string) =>
      Object.fromEntries(shifts.map((_, index) => [`shifts.${index}.${field}`, label]));
    if (form.hasMissingFields(labelInEachShift("name", "Shift Name"), { title: "Every shift needs a name" }))
      return;
    if (hasDuplicateNames(shifts)) {
      return useToastStore.getState().push({ title: "Shift names must be unique", tone: "danger" });
    }
    if (
      form.hasMissingFields({
        ...labelInEachShift("startTime", "Start"),
        ...labelInEachShift("endTime", "End"),
      })
    )
      return;
    save();
  }

  return (
    <SettingsCard title="Shifts" subtitle="Working hours employees are assigned to" icon={Clock} hue="blue">
      <CardForm
        saveLabel="Save Shifts"
        onSave={submit}
        isSaving={isSaving}
        canSave={form.isChanged}
        actions={
          form.isChanged && (
            <Button disabled={isSaving} onClick={form.discard}>
              Discard
            </Button>
          )
        }
      >
        <div className="flex items-center gap-4 px-3.5 py-3">
          <p className="flex-1 text-small text-subtle">
            Assign a shift to each employee from Team. Late clock-in is checked against their shift's start
            plus grace period. Employees with no shift (or a deleted one) use the default shift.
          </p>
          <Button onClick={() => form.set({ shifts: [...shifts, createShift()] })}>
            <Icon icon={Plus} size={14} />
            Add Shift
          </Button>
        </div>
        <ul className="grid grid-cols-2 gap-3 px-3.5 pb-3.5 enlarged:grid-cols-1">
          {shifts.map((shift, index) => (
            <ShiftFields
              key={shift.id}
              form={form}
              index={index}
              hue={HUE_CYCLE[index % HUE_CYCLE.length]}
              onMakeDefault={() => form.set({ shifts: withDefaultShift(shifts, shift.id) })}
              onRemove={
                shifts.length > 1 ? () => form.set({ shifts: withoutShift(shifts, shift.id) }) : undefined
              }
            />
          ))}
        </ul>
      </CardForm>
    </SettingsCard>
  );
}
