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
  /** The log to edit. Without it the dialog adds one. */
  log?: TimesheetLog;
  onClose: () => void;
}

/** Somebody's own time on a task. */
export function AddTimesheetLogDialog({ task, log, ...dialog }: AddTimesheetLogDialogProps) {
  const create = useCreateTimesheetLog().mutateAsync;
  const update = useUpdateTimesheetLog().mutateAsync;
  const now = useClockValue((instant) => toIndianTime(instant).time);
  const start = { date: useTodayInIndia(), startTime: now, endTime: now };
  const form = useRecordForm(logFields, log ?? start);
  const { date, startTime, endTime } = form.values;

  const { save, isSaving } = useSaving(
    () =>
      log
        ? form.update((changes) => update({ id: log.id, ...changes }))
        : create({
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
