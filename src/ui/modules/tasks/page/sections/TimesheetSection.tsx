import { Pencil, Trash2 } from "lucide-react";
import { useState } from "react";
import type { Task } from "@/contract/tasks";
import type { TimesheetLog } from "@/contract/timesheet";
import { formatHrsMins, logDurationMinutes } from "@/rules/timesheet/loggedTime";
import { useAuthStore, usePermissions } from "@/ui/data/authStore";
import { useDeleteTimesheetLog, useTaskTimesheetLogs } from "@/ui/data/timesheet";
import { Avatar } from "@/ui/kit/Avatar";
import { IconButton } from "@/ui/kit/IconButton";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { codeColumn, dateColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { personInitials } from "@/ui/kit/text";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { useEntryDialog } from "@/ui/records/useEntryDialog";
import { useSaving } from "@/ui/records/useSaving";
import { AddTimesheetLogDialog } from "./AddTimesheetLogDialog";
import { RecordsPanel } from "./RecordsPanel";
import { TimeSummaryCard } from "./TimeSummaryCard";

interface TimesheetSectionProps {
  task: Task;
  budgetMinutes: number;
  onBudgetChange: (minutes: number) => void;
}

const COLUMNS: TableColumn<TimesheetLog>[] = [
  nameColumn("Employee", ({ employeeName }) => <EmployeeCell name={employeeName || "You"} />, { width: 170 }),
  dateColumn("Date", ({ date }) => date, { width: 108 }),
  codeColumn("Start Time", ({ startTime }) => startTime, { width: 88 }),
  codeColumn("End Time", ({ endTime }) => endTime, { width: 82 }),
  codeColumn("Duration", (log) => formatHrsMins(logDurationMinutes(log)), { width: 118 }),
  textColumn("Remarks", ({ remarks }) => remarks || "-", { width: 150 }),
];

const EmployeeCell = ({ name }: { name: string }) => (
  <span className="flex items-center gap-2">
    <Avatar size={24} initials={name === "You" ? name : personInitials(name)} />
    <span className="truncate font-semibold text-primary">{name}</span>
  </span>
);

/** The task's time budget, and the timesheet entries of all staff members for it. */
export function TimesheetSection({ task, budgetMinutes, onBudgetChange }: TimesheetSectionProps) {
  const query = useTaskTimesheetLogs(task.id);
  const entryDialog = useEntryDialog();
  const [editedId, setEditedId] = useState<string>();
  const [deletedId, setDeletedId] = useState<string>();
  const removal = useSaving(useDeleteTimesheetLog().mutateAsync, {
    successMessage: "Timesheet entry deleted",
    errorTitle: "Could not delete timesheet entry",
  });

  return (
    <div className="grid gap-4">
      <div className="grid grid-cols-[repeat(auto-fit,minmax(210px,1fr))] gap-3">
        <TimeSummaryCard hue="blue" label="Budget Time" minutes={budgetMinutes} onEdit={onBudgetChange} />
        <TimeSummaryCard
          hue="green"
          label="Actual Time"
          minutes={query.data?.reduce((sum, log) => sum + logDurationMinutes(log), 0)}
        />
      </div>
      <RecordsPanel
        title="Timesheet Logs"
        query={query}
        records={query.data}
        getSearchTexts={({ employeeName, remarks }) => [employeeName, remarks]}
        columns={[
          ...COLUMNS,
          {
            header: "Actions",
            width: 84,
            cell: (log) => (
              <LogActions
                log={log}
                onEdit={() => setEditedId(log.id)}
                onDelete={() => setDeletedId(log.id)}
              />
            ),
          },
        ]}
        onAdd={entryDialog.open}
      />

      {entryDialog.dialog && <AddTimesheetLogDialog task={task} {...entryDialog.dialog} />}
      <OpenRecord
        key={editedId}
        record={query.data?.find(({ id }) => id === editedId)}
        noun="timesheet entry"
      >
        {(log) => <AddTimesheetLogDialog task={task} log={log} onClose={() => setEditedId(undefined)} />}
      </OpenRecord>
      {deletedId && (
        <ConfirmDialog
          onClose={() => setDeletedId(undefined)}
          tone="danger"
          title="Delete timesheet entry"
          description="Are you sure you want to delete this timesheet entry?"
          confirmLabel="Delete"
          onConfirm={() => removal.save(deletedId)}
        />
      )}
    </div>
  );
}

interface LogActionsProps {
  log: TimesheetLog;
  onEdit: () => void;
  onDelete: () => void;
}

/** Users can only change their own entries. */
function LogActions({ log, onEdit, onDelete }: LogActionsProps) {
  const isOwn = useAuthStore(({ userId }) => userId === log.userId);
  const { can } = usePermissions();
  const canEdit = isOwn && can("timesheet", "edit");
  const canDelete = isOwn && can("timesheet", "delete");
  if (!canEdit && !canDelete) return "-";
  return (
    <>
      {canEdit && (
        <IconButton icon={Pencil} title="Edit entry" aria-label="Edit timesheet entry" onClick={onEdit} />
      )}
      {canDelete && (
        <IconButton
          icon={Trash2}
          color="danger"
          title="Delete entry"
          aria-label="Delete timesheet entry"
          onClick={onDelete}
        />
      )}
    </>
  );
}
