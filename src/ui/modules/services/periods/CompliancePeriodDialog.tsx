import { CalendarCheck, ListChecks, Pencil, SquareArrowOutUpRight } from "lucide-react";
import { useState } from "react";
import type { Task } from "@/contract/tasks";
import { deadlineOf } from "@/rules/services/schedule";
import { assigneeNamesOf, reviewerNamesOf, shortTaskId } from "@/rules/tasks/taskRow";
import { useTaskAttachments } from "@/ui/data/taskAttachments";
import { Badge, type BadgeVariant } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { formatDateOnly } from "@/ui/kit/dates";
import { Icon } from "@/ui/kit/Icon";
import { InfoCard } from "@/ui/kit/InfoCard";
import { InfoRow } from "@/ui/kit/InfoRow";
import { Dialog } from "@/ui/kit/overlays/Dialog";
import { RoundButton } from "@/ui/kit/RoundButton";
import { SectionCard } from "@/ui/kit/SectionCard";
import { useToday } from "@/ui/kit/useToday";
import { openTask } from "@/ui/modules/tasks/openTask";
import { TaskStatusBadge } from "@/ui/modules/tasks/TaskStatusBadge";
import { OpenRecord } from "@/ui/records/OpenRecord";
import type { ClientPeriod, PeriodClient } from "./clientPeriod";
import { FilingDialog } from "./FilingDialog";
import { TriggerTaskDialog } from "./TriggerTaskDialog";

const TASK_CARD = { icon: ListChecks, hue: "blue", title: "Task Details" } as const;

interface CompliancePeriodDialogProps extends PeriodClient {
  period: ClientPeriod;
  /** Undefined if no task was created for the period yet. */
  task?: Task;
  onClose: () => void;
}

/** Shows the filing and the task for one period of a client's service. */
export function CompliancePeriodDialog({ period, task, onClose, ...client }: CompliancePeriodDialogProps) {
  const [openDialog, setOpenDialog] = useState<"filing" | "trigger">();
  const title = `${period.serviceName} — ${period.periodLabel}`;
  const closeDialog = () => setOpenDialog(undefined);

  return (
    <Dialog
      onClose={onClose}
      title={title}
      subtitle={client.clientName}
      width={840}
      hasUnsavedInput={false}
      headerExtra={
        task && (
          <RoundButton
            icon={Pencil}
            size={32}
            iconSize={14}
            title="Edit"
            aria-label="Edit"
            onClick={() => setOpenDialog("filing")}
          />
        )
      }
      footer={
        <>
          <Button size="sm" onClick={onClose}>
            Close
          </Button>
          {task && (
            <Button size="sm" variant="primary" onClick={() => openTask(task)}>
              <Icon icon={SquareArrowOutUpRight} size={13} />
              View Task
            </Button>
          )}
        </>
      }
    >
      <div className="grid grid-cols-[repeat(auto-fit,minmax(min(340px,100%),1fr))] items-start gap-3">
        <ComplianceDetails period={period} task={task} />
        {task ? (
          <TaskDetails task={task} onOpen={() => openTask(task)} />
        ) : (
          <SectionCard {...TASK_CARD}>
            <div className="flex flex-col items-center gap-3 border-faintest border-t px-4 py-6">
              <p className="text-faint">No task linked for this period.</p>
              <Button variant="tinted" onClick={() => setOpenDialog("trigger")}>
                Trigger Task Now
              </Button>
            </div>
          </SectionCard>
        )}
      </div>
      {openDialog === "trigger" && <TriggerTaskDialog {...client} periods={[period]} onClose={closeDialog} />}
      {openDialog === "filing" && (
        <OpenRecord record={task} noun="task">
          {(task) => (
            <FilingDialog
              task={task}
              title={title}
              targetDate={deadlineOf(period, task)}
              onClose={closeDialog}
            />
          )}
        </OpenRecord>
      )}
    </Dialog>
  );
}

/** Returns an empty value unchanged, because `InfoRow` shows a dash for it. */
const formatOptionalDate = (value: string | null | undefined) => value && formatDateOnly(value);

function getFilingTone(task: Task | undefined, isOverdue: boolean): BadgeVariant {
  if (task?.filingStatus === "Filed") return "success";
  if (task?.filingStatus === "Not Applicable") return "neutral";
  return isOverdue ? "danger" : "warning";
}

function ComplianceDetails({ period, task }: Pick<CompliancePeriodDialogProps, "period" | "task">) {
  const attachments = useTaskAttachments(task?.id).data;
  const fileCount = task ? attachments?.length : 0;
  const dueDate = deadlineOf(period, task);
  const today = useToday();
  const isOverdue = !!dueDate && dueDate < today;
  return (
    <InfoCard icon={CalendarCheck} hue="green" title="Compliance Details">
      <InfoRow label="Start Date" value={formatOptionalDate(period.startDate)} />
      <InfoRow label="Due Date" value={formatOptionalDate(dueDate)} />
      <InfoRow
        label="Status"
        value={
          <Badge variant={getFilingTone(task, isOverdue)}>
            {task?.filingStatus ?? (isOverdue ? "Overdue" : "Pending")}
          </Badge>
        }
      />
      <InfoRow label="Filed Date" value={formatOptionalDate(task?.filedDate)} />
      <InfoRow label="Reference Number" value={task?.filingNo} mono />
      <InfoRow
        label="Attached Files"
        value={fileCount === 0 ? "No files attached" : fileCount && `${fileCount} file(s)`}
      />
    </InfoCard>
  );
}

const TaskDetails = ({ task, onOpen }: { task: Task; onOpen: () => void }) => (
  <InfoCard {...TASK_CARD}>
    <InfoRow
      label="Task ID"
      value={
        <button type="button" className="font-mono text-brand hover:underline" onClick={onOpen}>
          {shortTaskId(task.id)}
        </button>
      }
    />
    <InfoRow label="Task Name" value={task.name} />
    <InfoRow label="Task Status" value={<TaskStatusBadge status={task.status} />} />
    <InfoRow label="Start Date" value={formatOptionalDate(task.startDate)} />
    <InfoRow label="Target Date" value={formatOptionalDate(task.targetDate)} />
    <InfoRow label="End Date" value={formatOptionalDate(task.endDate)} />
    <InfoRow label="Assignee" value={assigneeNamesOf(task).join(", ")} />
    <InfoRow label="Reviewer" value={reviewerNamesOf(task).join(", ")} />
    <InfoRow label="Priority" value="" />
  </InfoCard>
);
