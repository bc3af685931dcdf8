import { Mail } from "lucide-react";
import { type ReactNode, useState } from "react";
import { type TaskFeedbackRole, taskFeedbackRoles } from "@/contract/constants/taskFeedback";
import type { Task } from "@/contract/tasks";
import { shortTaskId } from "@/rules/tasks/taskRow";
import { formatDateOnly } from "@/ui/kit/dates";
import { IconButton } from "@/ui/kit/IconButton";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { TaskStatusBadge } from "@/ui/modules/tasks/TaskStatusBadge";
import { AssignmentField } from "./AssignmentField";
import { Field } from "./Field";
import { getTaskFrequency } from "./TaskHeader";

const SHARE_LABEL = "Share via Email";

/** The task's details, dates, status and people. */
export function InfoTab({ task }: { task: Task }) {
  const [editedRole, setEditedRole] = useState<TaskFeedbackRole>();
  const completedPercent = task.status === "Completed" ? 100 : 0;
  return (
    <div className="-m-4">
      <FieldGroup>
        <Field label="Task Name" value={task.name} className="col-span-2 col-start-1 row-start-1 pr-12" />
        <Field
          label="Share"
          className="col-start-2 row-start-1 justify-self-end"
          value={
            <IconButton
              icon={Mail}
              variant="secondary"
              title={SHARE_LABEL}
              onClick={() => showComingSoonToast(SHARE_LABEL)}
            />
          }
        />
        <Field label="Task ID" value={shortTaskId(task.id)} mono />
        <Field label="Service Name" value={task.serviceName} />
        <Field label="Frequency" value={getTaskFrequency(task)} />
        <Field label="Filing Period" value={task.periodKey} />
        <Field label="Category" value="—" />
        <Field label="Department" value="—" />
        <Field label="Task Type" value="—" />
        <Field label="Financial Year" value="—" />
      </FieldGroup>
      <FieldGroup>
        <Field label="Created Date" value={formatDateOnly(task.createdAt)} mono />
        <Field label="Start Date" value={formatDateOnly(task.startDate)} mono />
        <Field label="Target Due" value={formatDateOnly(task.targetDate)} mono />
        <Field label="End Date" value={formatDateOnly(task.endDate)} mono />
      </FieldGroup>
      <FieldGroup>
        <Field label="Status" value={<TaskStatusBadge status={task.status} />} />
        <Field label="Priority" value="—" />
        <Field label="Creator" value="—" />
        <Field label="Sub Status" value="—" />
        {taskFeedbackRoles.map((role) => (
          <AssignmentField
            key={role}
            task={task}
            role={role}
            isEditing={editedRole === role}
            onEdit={() => setEditedRole(role)}
            onClose={() => setEditedRole(undefined)}
          />
        ))}
        <Field
          className="col-span-2"
          label="Completion Status"
          value={
            <span className="flex items-center gap-3">
              {completedPercent}%
              <progress
                aria-label="Completion Status"
                value={completedPercent}
                max={100}
                className="h-1.5 flex-1 appearance-none overflow-hidden rounded-full [&::-webkit-progress-bar]:bg-search [&::-webkit-progress-value]:bg-success"
              />
            </span>
          }
        />
      </FieldGroup>
    </div>
  );
}

const FieldGroup = ({ children }: { children: ReactNode }) => (
  <dl className="grid grid-cols-2 gap-x-4 gap-y-3 border-faint p-4 not-first:border-t">{children}</dl>
);
