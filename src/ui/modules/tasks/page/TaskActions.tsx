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
import { startInvoiceFor } from "./startInvoiceFor";

/** The task's timer, and the steps from work to its end. */
export function TaskActions({ task }: { task: Task }) {
  const active = useActiveTimer(task.id);
  // A timer ends with the task, which stays here while somebody has typed a comment.
  const timer = isRecordUnavailable(active.error) ? null : active.data;
  const startTimer = useStartTimer(task.id).mutateAsync;
  const stopTimer = useStopTimer(task.id).mutateAsync;
  const updateStatus = useUpdateTaskStatus(task.id).mutateAsync;

  const [isAskingToBill, setIsAskingToBill] = useState(false);

  const begin = useSaving(updateStatus, { errorTitle: "Could not start timer" });
  const clock = useSavedToggle(
    Boolean(timer),
    (isRunning) => (isRunning ? startTimer().then(() => undefined) : stopTimer()),
    {
      successMessage: (isRunning, logs) =>
        !isRunning &&
        logs?.length !== 0 && { title: "Timer stopped", body: logs && describeLoggedTime(logs) },
      errorTitle: (isRunning) => `Could not ${isRunning ? "start" : "stop"} timer`,
      close: (isRunning) => {
        if (isRunning && task.status !== "In Progress") begin.save("In Progress");
      },
    },
  );
  const move = useSaving(
    async (status: TaskStatus) => {
      // Also while it isn't known whether one runs: then there may be nothing to stop.
      if (status === "Completed" && timer !== null) await stopTimer();
      await updateStatus(status);
      return status;
    },
    {
      successMessage: (status) => `Task marked ${status}`,
      errorTitle: "Could not update task",
      close: (status) => setIsAskingToBill(status === "Completed" && !task.invoiceLineItemId),
    },
  );
  const isMoving = move.isSaving || begin.isSaving || clock.isSaving;

  return (
    <div className="flex flex-wrap justify-end gap-2 max-[1200px]:[&>button]:h-6.5 max-[1200px]:[&>button]:px-2.5 max-[1200px]:[&>button]:text-[11.5px]">
      {clock.isOn ? (
        <Button variant="tinted" disabled={clock.isSaving || move.isSaving} onClick={clock.toggle}>
          <Square aria-hidden size={10} className="fill-current" />
          <span>Stop Timer{timer && <RunningTime startedAt={timer.startedAt} />}</span>
        </Button>
      ) : (
        <Button disabled={isMoving} onClick={clock.toggle}>
          Start Timer
        </Button>
      )}
      <Button disabled={isMoving} onClick={() => move.save("Sent for Review")}>
        Send for Review
      </Button>
      <Button disabled={isMoving} onClick={() => move.save("Return for Correction")}>
        Return for Correction
      </Button>
      <Button variant="primary" disabled={isMoving} onClick={() => move.save("Completed")}>
        Complete
      </Button>
      {isAskingToBill && (
        <ConfirmDialog
          onClose={() => setIsAskingToBill(false)}
          title="Send invoice to client?"
          description="This task is now complete. Create and send an invoice to the client for it now?"
          confirmLabel="Yes, create invoice"
          cancelLabel="No"
          onConfirm={() => startInvoiceFor(task)}
        />
      )}
    </div>
  );
}

/** Ticks by itself, so that nothing around it is drawn each second. */
function RunningTime({ startedAt }: { startedAt: string }) {
  const time = useClockValue((now) => formatRunningTime(now - Date.parse(startedAt)));
  return (
    <>
      {" · "}
      <span className="font-mono text-small">{time}</span>
    </>
  );
}
