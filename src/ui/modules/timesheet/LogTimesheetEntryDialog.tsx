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
import { useTodayInIndia } from "./useTodayInIndia";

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
  /** The default values of a new entry. */
  initialValues?: Partial<Pick<TimesheetLog, "date" | "startTime" | "endTime">>;
  /** The entry to edit. Without it, the dialog adds a new one. */
  log?: TimesheetLog;
  canDelete?: boolean;
  onClose: () => void;
}

/** Adds or edits a timesheet entry of the user, for a task or for other work. */
export function LogTimesheetEntryDialog({
  initialValues,
  log,
  canDelete = false,
  onClose,
}: LogTimesheetEntryDialogProps) {
  const userId = useAuthStore(({ userId }) => userId);
  const createLog = useCreateTimesheetLog().mutateAsync;
  const updateLog = useUpdateTimesheetLog().mutateAsync;
  const form = useRecordForm(logFields, log ?? initialValues);
  const { date, startTime, endTime, logType, clientId, name } = form.values;
  const isTaskLinked = logType === "task_linked";

  const today = useTodayInIndia();
  const isInFuture = date > today && date !== log?.date;
  const day = date || today;
  const logsOfDay = useTimesheetList({ id: log?.userId ?? userId, from: day, to: day }).data;
  const overlappingLog = logsOfDay?.find(
    (entry) =>
      entry.id !== log?.id && entry.date === date && startTime < entry.endTime && entry.startTime < endTime,
  );
  const isEndAfterStart = startTime !== "" && endTime > startTime;

  const { save, isSaving } = useSaving(
    () => {
      if (log) {
        return form.update(({ taskId, name: changedName, ...changes }, { before, values }) => {
          // If an entry loses its task, the server removes its name too. So the name is sent even if the user hasn't
          // changed it.
          const changesWithoutTask = before.taskId
            ? { taskId: null, name: name?.trim() }
            : { name: changedName };
          // An earlier save may have changed the type to "Non Task Linked Time", which removes the task, without
          // getting an answer. If the user then changes the type back, the task is sent again.
          const changesWithTask = { taskId: (changes.logType && values.taskId) || taskId };
          return updateLog({
            id: log.id,
            ...changes,
            ...(isTaskLinked ? changesWithTask : changesWithoutTask),
          });
        });
      }
      const { taskId, name: activityName, ...entry } = form.filledValues();
      return createLog({ ...entry, ...(isTaskLinked ? { taskId } : { name: activityName }) });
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
      canSave={
        date !== "" &&
        isEndAfterStart &&
        !overlappingLog &&
        !isInFuture &&
        (isTaskLinked || Boolean(name?.trim()))
      }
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
          error={
            isEndAfterStart && overlappingLog
              ? `Overlaps your ${overlappingLog.startTime}–${overlappingLog.endTime} entry`
              : undefined
          }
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
          onChange={(selectedId) =>
            selectedId !== clientId && form.set({ clientId: selectedId, taskId: null })
          }
        />
        {isTaskLinked ? (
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

/** The options include clients that the user can't see, if they can see a task for them. */
function ClientField({ clientId, onChange }: ClientFieldProps) {
  const clientOptions = useClientOptions();
  const taskClientOptions = useTaskClientOptions();
  const options = useMemo(() => {
    const visibleClientIds = new Set(clientOptions.map(({ value }) => value));
    const otherClients = taskClientOptions.filter(({ value }) => !visibleClientIds.has(value));
    if (otherClients.length === 0) return clientOptions;
    return [...clientOptions, ...otherClients].sort((one, other) => compareNames(one.label, other.label));
  }, [clientOptions, taskClientOptions]);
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
  // The entry's task isn't among the options if it was moved to another client.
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
  const [isConfirming, setIsConfirming] = useState(false);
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
        onClick={() => setIsConfirming(true)}
      >
        <Icon icon={Trash2} size={13} />
        Delete
      </Button>
      {isConfirming && (
        <ConfirmDialog
          onClose={() => setIsConfirming(false)}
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
