import { Trash2 } from "lucide-react";
import { useMemo, useState } from "react";
import type { TimesheetLogType } from "@/contract/constants/timesheet";
import type { TimesheetLog } from "@/contract/timesheet";
import { useAuthStore } from "@/ui/data/authStore";
import { useClientOptions } from "@/ui/data/clients";
import { useClientTasks, useTaskClientOptions } from "@/ui/data/tasks";
import {
  useCreateTimesheetLog,
  useDeleteTimesheetLog,
  useTimesheetList,
  useUpdateTimesheetLog,
} from "@/ui/data/timesheet";
import { Button } from "@/ui/kit/Button";
import { ComingSoonFields } from "@/ui/kit/fields/ComingSoonFields";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import { Select } from "@/ui/kit/fields/Select";
import { OPTIONS_NOT_LOADED } from "@/ui/kit/fields/selectOptions";
import { Icon } from "@/ui/kit/Icon";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { compareNames } from "@/ui/kit/text";
import { EditDialog } from "@/ui/records/EditDialog";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFor } from "@/ui/records/fieldsFor";
import { RecordField, SelectField, TextareaField, TextField } from "@/ui/records/RecordFields";
import { useRecordForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";
import { LogTimeFields } from "./LogTimeFields";
import { useTimesheetDay } from "./useTimesheetDay";

const LOG_TYPE_OPTIONS: { value: TimesheetLogType; label: string }[] = [
  { value: "task_linked", label: "Task Linked Time" },
  { value: "non_task_linked", label: "Non Task Linked Time" },
];

const logFields = fieldsFor<"timesheet.create" | "timesheet.update">()({
  date: "",
  startTime: "",
  endTime: "",
  logType: "task_linked",
  clientId: null,
  taskId: null,
  name: null,
  remarks: null,
});

interface LogTimesheetEntryDialogProps {
  /** What a new entry begins with. */
  initialValues?: Partial<Pick<TimesheetLog, "date" | "startTime" | "endTime">>;
  /** The entry to edit. Without it the dialog adds one. */
  log?: TimesheetLog;
  canDelete?: boolean;
  onClose: () => void;
}

/** Somebody's own time, on a client's task or on anything else. */
export function LogTimesheetEntryDialog({
  initialValues,
  log,
  canDelete = false,
  onClose,
}: LogTimesheetEntryDialogProps) {
  const ownId = useAuthStore(({ userId }) => userId);
  const create = useCreateTimesheetLog().mutateAsync;
  const update = useUpdateTimesheetLog().mutateAsync;
  const form = useRecordForm(logFields, log ?? initialValues);
  const { date, startTime, endTime, logType, clientId, name } = form.values;
  const isOnTask = logType === "task_linked";

  const today = useTimesheetDay();
  const isInFuture = date > today && date !== log?.date;
  const day = date || today;
  const logged = useTimesheetList({ id: log?.userId ?? ownId, from: day, to: day }).data;
  const other = logged?.find(
    (entry) =>
      entry.id !== log?.id && entry.date === date && startTime < entry.endTime && entry.startTime < endTime,
  );
  const isForwards = startTime !== "" && endTime > startTime;

  const { save, isSaving } = useSaving(
    () => {
      if (log) {
        return form.update(({ taskId, name: activity, ...changes }) => {
          // The name of time on a task is the task's own.
          const other = log.taskId ? { taskId: null, name: name?.trim() } : { name: activity };
          return update({ id: log.id, ...changes, ...(isOnTask ? { taskId } : other) });
        });
      }
      const { taskId, name: activity, ...entry } = form.filledValues();
      return create({ ...entry, ...(isOnTask ? { taskId } : { name: activity }) });
    },
    {
      successMessage: log ? "Timesheet entry updated" : "Timesheet entry logged",
      errorTitle: log ? "Could not update entry" : "Could not log entry",
      form,
      close: onClose,
    },
  );

  return (
    <EditDialog
      title={log ? "Edit Timesheet Log" : "Timesheet Log"}
      width={520}
      form={form}
      onSave={save}
      isSaving={isSaving}
      canSave={date !== "" && isForwards && !other && !isInFuture && (isOnTask || Boolean(name?.trim()))}
      saveLabel={log ? "Save Changes" : "Save Entry"}
      onClose={onClose}
      footerStart={log && canDelete && <DeleteButton log={log} disabled={isSaving} onDeleted={onClose} />}
    >
      <FieldGrid>
        <FormField
          label="Date"
          required
          error={isInFuture ? "Future dates can't be logged" : form.fieldError("date")}
          className="col-span-full"
        >
          <Input
            type="date"
            max={today}
            value={date}
            onChange={({ target }) => form.set({ date: target.value })}
          />
        </FormField>
        <LogTimeFields
          form={form}
          error={isForwards && other ? `Overlaps your ${other.startTime}–${other.endTime} entry` : undefined}
        />
        <SelectField
          form={form}
          name="logType"
          label="Timesheet Log Type"
          options={LOG_TYPE_OPTIONS}
          className="col-span-full"
        />
        <ClientField
          clientId={clientId}
          onChange={(chosen) => chosen !== clientId && form.set({ clientId: chosen, taskId: null })}
        />
        {isOnTask ? (
          <>
            <RecordField form={form} name="taskId" label="Task">
              {({ value, onChange }) => (
                <TaskSelect clientId={clientId} log={log} value={value} onValueChange={onChange} />
              )}
            </RecordField>
            <ComingSoonFields>
              <FormField label="Sub Task" className="col-span-full">
                <Select placeholder="Select sub task" options={[]} value="" disabled />
              </FormField>
            </ComingSoonFields>
          </>
        ) : (
          <TextField form={form} name="name" label="Name" required />
        )}
        <TextareaField form={form} name="remarks" label="Remarks" className="col-span-full" />
      </FieldGrid>
    </EditDialog>
  );
}

interface ClientFieldProps {
  clientId: string | null;
  onChange: (clientId: string) => void;
}

function ClientField({ clientId, onChange }: ClientFieldProps) {
  const clients = useClientOptions();
  const ofTasks = useTaskClientOptions();
  const options = useMemo(() => {
    const seen = new Set(clients.map(({ value }) => value));
    const others = ofTasks.filter(({ value }) => !seen.has(value));
    if (others.length === 0) return clients;
    return [...clients, ...others].sort((one, other) => compareNames(one.label, other.label));
  }, [clients, ofTasks]);
  return (
    <FormField label="Client">
      <Select placeholder="Select client" options={options} value={clientId ?? ""} onValueChange={onChange} />
    </FormField>
  );
}

interface TaskSelectProps {
  clientId: string | null;
  log: TimesheetLog | undefined;
  value: string | null;
  onValueChange: (taskId: string) => void;
}

function TaskSelect({ clientId, log, value, onValueChange }: TaskSelectProps) {
  const tasks = useClientTasks(clientId ?? undefined).data;
  const options = tasks?.map(({ id, name }) => ({ value: id, label: name })) ?? OPTIONS_NOT_LOADED;
  // The task may have gone to another client since.
  const isMissing =
    value !== null && value === log?.taskId && !options.some((option) => option.value === value);
  return (
    <Select
      placeholder="Select task"
      options={isMissing ? [{ value, label: log.taskName ?? "Current task" }, ...options] : options}
      value={value ?? ""}
      onValueChange={onValueChange}
      disabled={!clientId}
    />
  );
}

interface DeleteButtonProps {
  log: TimesheetLog;
  disabled: boolean;
  onDeleted: () => void;
}

function DeleteButton({ log, disabled, onDeleted }: DeleteButtonProps) {
  const [isAsking, setIsAsking] = useState(false);
  const removal = useSaving(useDeleteTimesheetLog().mutateAsync, {
    successMessage: "Timesheet entry deleted",
    errorTitle: "Could not delete entry",
    close: onDeleted,
  });
  return (
    <>
      <Button
        size="sm"
        variant="danger"
        title="Delete this entry"
        disabled={disabled}
        onClick={() => setIsAsking(true)}
      >
        <Icon icon={Trash2} size={13} />
        Delete
      </Button>
      {isAsking && (
        <ConfirmDialog
          onClose={() => setIsAsking(false)}
          tone="danger"
          title="Delete timesheet entry"
          description="Are you sure you want to delete this timesheet entry?"
          confirmLabel="Delete"
          onConfirm={() => removal.save(log.id)}
        />
      )}
    </>
  );
}
