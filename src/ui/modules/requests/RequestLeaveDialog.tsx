import type { LeaveType } from "@/contract/constants/leave";
import { leaveDays } from "@/rules/leave/leaveDays";
import { useRequestLeave } from "@/ui/data/leave";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor, localField } from "@/ui/records/fieldsFor";
import { DateField, SelectField, TextareaField, TextField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const LEAVE_TYPE_OPTIONS: { value: LeaveType; label: string }[] = [
  { value: "casual", label: "Casual" },
  { value: "sick", label: "Sick" },
  { value: "earned", label: "Earned" },
  { value: "lwp", label: "Leave without pay" },
];
const DURATION_OPTIONS = [
  { value: "full", label: "Full day(s)" },
  { value: "half", label: "Half day" },
];

const sentFields = fieldsFor<"leave.create">()({ leaveType: "casual", startDate: "", reason: "" });
const leaveFields = {
  ...sentFields,
  duration: localField("full"),
  endDate: localField(""),
  startTime: localField("09:30"),
};

const MISSING_DATES = { title: "Missing dates", body: "Pick a valid start and end date." };
const INVALID_HALF_DAY = { title: "Invalid half day", body: "Pick a date and a start time." };

export function RequestLeaveDialog({ onClose }: { onClose: () => void }) {
  const request = useRequestLeave().mutateAsync;
  const form = useRecordForm(leaveFields);
  const { duration, startDate, endDate, startTime } = form.values;
  const isHalfDay = duration === "half";
  const days = isHalfDay ? leaveDays(startDate, startDate) / 2 : leaveDays(startDate, endDate);

  const { save, isSaving } = useSaving(
    () =>
      request({
        ...form.filledValues(sentFields),
        days,
        ...(isHalfDay ? { endDate: startDate, startTime } : { endDate }),
      }),
    { successMessage: "Leave requested", errorTitle: "Could not submit request", form, close: onClose },
  );

  function submit() {
    if (isHalfDay) {
      if (form.hasMissingFields({ startDate: "Date", startTime: "From" }, INVALID_HALF_DAY)) return;
    } else {
      if (form.hasMissingFields({ startDate: "Start Date", endDate: "End Date" }, MISSING_DATES)) return;
      if (days === 0) return useToastStore.getState().push({ ...MISSING_DATES, tone: "danger" });
    }
    save();
  }

  return (
    <EditDialog
      title="Request Leave"
      width={480}
      form={form}
      onSave={submit}
      isSaving={isSaving}
      saveLabel="Submit Request"
      savingLabel="Submitting…"
      onClose={onClose}
    >
      <FieldGrid>
        <SelectField form={form} name="leaveType" label="Leave Type" options={LEAVE_TYPE_OPTIONS} />
        <SelectField form={form} name="duration" label="Duration" options={DURATION_OPTIONS} />
        <DateField form={form} name="startDate" label={isHalfDay ? "Date" : "Start Date"} required />
        {isHalfDay ? (
          <TextField form={form} name="startTime" label="From" required type="time" />
        ) : (
          <DateField form={form} name="endDate" label="End Date" required />
        )}
        {days > 0 && (
          <p role="status" className="col-span-full font-medium text-secondary">
            {days} day(s)
          </p>
        )}
        <TextareaField form={form} name="reason" label="Reason" rows={3} className="col-span-full" />
      </FieldGrid>
    </EditDialog>
  );
}
