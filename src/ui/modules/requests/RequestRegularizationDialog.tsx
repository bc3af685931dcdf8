import { attendanceDay } from "@/rules/attendance/punches";
import { fromIndianTime } from "@/rules/calendar/indianTime";
import { useRequestRegularization } from "@/ui/data/attendanceRegularization";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { useClockValue } from "@/ui/kit/useClockValue";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor, localField } from "@/ui/records/fieldsFor";
import { DateField, TextareaField, TextField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const sentFields = fieldsFor<"attendanceRegularization.create">()({ date: "", reason: "" });
const correctionFields = {
  ...sentFields,
  requestedClockIn: localField(""),
  requestedClockOut: localField(""),
};

const MISSING_TIMES = {
  title: "Missing times",
  body: "Provide the clock-in time, the clock-out time, or both.",
};
const MISSING_REASON = { title: "Missing reason", body: "Explain what needs correcting." };

const toTimestamp = (day: string, time: string) => (time ? fromIndianTime(day, time) : null);

/** Requests a correction of the user's punches on one day. */
export function RequestRegularizationDialog({ onClose }: { onClose: () => void }) {
  const request = useRequestRegularization().mutateAsync;
  const today = useClockValue(attendanceDay);
  const form = useRecordForm(correctionFields, { date: today });
  const { date, requestedClockIn, requestedClockOut } = form.values;

  const { save, isSaving } = useSaving(
    () =>
      request({
        ...form.filledValues(sentFields),
        requestedClockIn: toTimestamp(date, requestedClockIn),
        requestedClockOut: toTimestamp(date, requestedClockOut),
      }),
    {
      successMessage: "Regularization requested",
      errorTitle: "Could not submit request",
      form,
      close: onClose,
    },
  );

  function submit() {
    if (!requestedClockIn && !requestedClockOut) {
      return useToastStore.getState().push({ ...MISSING_TIMES, tone: "danger" });
    }
    form.hasMissingFields({ date: "Date" }) ||
      form.hasMissingFields({ reason: "Reason" }, MISSING_REASON) ||
      save();
  }

  return (
    <EditDialog
      title="Regularise Attendance"
      width={480}
      form={form}
      onSave={submit}
      isSaving={isSaving}
      saveLabel="Submit Request"
      savingLabel="Submitting…"
      onClose={onClose}
    >
      <FieldGrid>
        <DateField form={form} name="date" label="Date" required max={today} className="col-span-full" />
        <TextField form={form} name="requestedClockIn" label="Correct Clock In" type="time" />
        <TextField form={form} name="requestedClockOut" label="Correct Clock Out" type="time" />
        <TextareaField
          form={form}
          name="reason"
          label="Reason"
          required
          rows={3}
          placeholder="e.g. Forgot to punch in — was in office by 9:15am"
          className="col-span-full"
        />
      </FieldGrid>
    </EditDialog>
  );
}
