import type { Task } from "@/contract/tasks";
import type { TimesheetLog } from "@/contract/timesheet";
import { toIndianTime } from "@/rules/calendar/indianTime";
import { useCreateTimesheetLog, useUpdateTimesheetLog } from "@/ui/data/timesheet";
import { useClockValue } from "@/ui/kit/useClockValue";
import { LogTimeFields } from "@/ui/modules/timesheet/LogTimeFields";
import { useTodayInIndia } from "@/ui/modules/timesheet/useTodayInIndia";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { DateField, TextareaField } from "@/ui/records/RecordFields";
import type { EntryDialogProps } from "@/ui/records/useEntryDialog";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";

const logFields = fieldsFor<"timesheet.create" | "timesheet.update">()({
  date: "",
  startTime: "",
  endTime: "",
  remarks: null,
});

interface AddTimesheetLogDialogProps extends Partial<EntryDialogProps> {
  task: Task;
  /** The entry to edit. Without it, the dialog adds a new one. */
  log?: TimesheetLog;
  onClose: () => void;
}

/** Adds or edits a timesheet entry of the user for a task. */
export function AddTimesheetLogDialog({ task, log, ...dialog }: AddTimesheetLogDialogProps) {
  const createLog = useCreateTimesheetLog().mutateAsync;
  const updateLog = useUpdateTimesheetLog().mutateAsync;
  const currentTime = useClockValue((now) => toIndianTime(now).time);
  const defaultValues = { date: useTodayInIndia(), startTime: currentTime, endTime: currentTime };
  const form = useRecordForm(logFields, log ?? defaultValues);
  const { date, startTime, endTime } = form.values;

  const { save, isSaving } = useSaving(
    () =>
      log
        ? form.update((changes) => updateLog({ id: log.id, ...changes }))
        : createLog({
            ...form.filledValues(),
            logType: "task_linked",
            taskId: task.id,
            clientId: task.clientId,
          }),
    {
      successMessage: log ? "Timesheet entry updated" : "Timesheet logged",
      errorTitle: log ? "Could not update timesheet entry" : "Could not log timesheet",
      form,
      close: dialog.onClose,
    },
  );

  return (
    <EditDialog
      {...dialog}
      title={log ? "Edit Timesheet Log" : "Timesheet Log"}
      width={480}
      form={form}
      onSave={save}
      isSaving={isSaving}
      canSave={date !== "" && startTime !== "" && endTime > startTime}
      saveLabel={log ? "Save Changes" : "Submit"}
    >
      <FieldGrid>
        <DateField form={form} name="date" label="Date" required className="col-span-full" />
        <LogTimeFields form={form} />
        <TextareaField
          form={form}
          name="remarks"
          label="Remarks"
          rows={4}
          placeholder="Enter Remarks"
          className="col-span-full"
        />
      </FieldGrid>
    </EditDialog>
  );
}
