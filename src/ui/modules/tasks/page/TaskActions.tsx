import { Square } from "lucide-react";
import { useState } from "react";
import type { TaskStatus } from "@/contract/constants/tasks";
import type { Task } from "@/contract/tasks";
import { describeLoggedTime } from "@/rules/timesheet/loggedTime";
import { formatRunningTime } from "@/rules/timesheet/runningTime";
import { useUpdateTaskStatus } from "@/ui/data/tasks";
import { useActiveTimer, useStartTimer, useStopTimer } from "@/ui/data/timesheet";
import { Button } from "@/ui/kit/Button";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { useClockValue } from "@/ui/kit/useClockValue";
import { isRecordUnavailable } from "@/ui/records/describe";
import { useSavedToggle } from "@/ui/records/useSavedToggle";
import { useSaving } from "@/ui/records/useSaving";
import { openNewInvoiceForTask } from "./openNewInvoiceForTask";

/** The buttons for the task's timer and its status. */
export function TaskActions({ task }: { task: Task }) {
  const timerQuery = useActiveTimer(task.id);
  // A deleted task has no timer. Its page may still be open, because it contains unsaved text.
  const timer = isRecordUnavailable(timerQuery.error) ? null : timerQuery.data;
  const startTimer = useStartTimer(task.id).mutateAsync;
  const stopTimer = useStopTimer(task.id).mutateAsync;
  const updateStatus = useUpdateTaskStatus(task.id).mutateAsync;

  const [isInvoiceDialogOpen, setIsInvoiceDialogOpen] = useState(false);

  const inProgressChange = useSaving(updateStatus, { errorTitle: "Could not start timer" });
  const timerToggle = useSavedToggle(
    Boolean(timer),
    (isRunning) => (isRunning ? startTimer().then(() => undefined) : stopTimer()),
    {
      successMessage: (isRunning, logs) =>
        !isRunning &&
        logs?.length !== 0 && { title: "Timer stopped", body: logs && describeLoggedTime(logs) },
      errorTitle: (isRunning) => `Could not ${isRunning ? "start" : "stop"} timer`,
      close: (isRunning) => {
        if (isRunning && task.status !== "In Progress") inProgressChange.save("In Progress");
      },
    },
  );
  const statusChange = useSaving(
    async (status: TaskStatus) => {
      // Undefined means that the timer isn't loaded yet. Stopping does no harm if no timer is running.
      if (status === "Completed" && timer !== null) await stopTimer();
      await updateStatus(status);
      return status;
    },
    {
      successMessage: (status) => `Task marked ${status}`,
      errorTitle: "Could not update task",
      close: (status) => setIsInvoiceDialogOpen(status === "Completed" && !task.invoiceLineItemId),
    },
  );
  const isSaving = statusChange.isSaving || inProgressChange.isSaving || timerToggle.isSaving;

  return (
    <div className="flex flex-wrap justify-end gap-2 max-[1200px]:[&>button]:h-6.5 max-[1200px]:[&>button]:px-2.5 max-[1200px]:[&>button]:text-[11.5px]">
      {timerToggle.isOn ? (
        <Button
          variant="tinted"
          disabled={timerToggle.isSaving || statusChange.isSaving}
          onClick={timerToggle.toggle}
        >
          <Square aria-hidden size={10} className="fill-current" />
          <span>Stop Timer{timer && <RunningTime startedAt={timer.startedAt} />}</span>
        </Button>
      ) : (
        <Button disabled={isSaving} onClick={timerToggle.toggle}>
          Start Timer
        </Button>
      )}
      <Button disabled={isSaving} onClick={() => statusChange.save("Sent for Review")}>
        Send for Review
      </Button>
      <Button disabled={isSaving} onClick={() => statusChange.save("Return for Correction")}>
        Return for Correction
      </Button>
      <Button variant="primary" disabled={isSaving} onClick={() => statusChange.save("Completed")}>
        Complete
      </Button>
      {isInvoiceDialogOpen && (
        <ConfirmDialog
          onClose={() => setIsInvoiceDialogOpen(false)}
          title="Send invoice to client?"
          description="This task is now complete. Create and send an invoice to the client for it now?"
          confirmLabel="Yes, create invoice"
          cancelLabel="No"
          onConfirm={() => openNewInvoiceForTask(task)}
        />
      )}
    </div>
  );
}

/** A separate component, so that only this text is rendered again each second. */
function RunningTime({ startedAt }: { startedAt: string }) {
  const time = useClockValue((now) => formatRunningTime(now - Date.parse(startedAt)));
  return (
    <>
      {" · "}
      <span className="font-mono text-small">{time}</span>
    </>
  );
}
