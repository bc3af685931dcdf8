import { Briefcase, Building2, Calendar, Repeat } from "lucide-react";
import type { Task } from "@/contract/tasks";
import { isOverdue } from "@/rules/tasks/isOpen";
import { getTaskPeople, type Person } from "@/rules/tasks/taskPeople";
import { shortTaskId } from "@/rules/tasks/taskRow";
import { Badge } from "@/ui/kit/Badge";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import type { DetailMetaProps } from "@/ui/kit/DetailMeta";
import { formatDateOnly } from "@/ui/kit/dates";
import { useToday } from "@/ui/kit/useToday";
import { TaskStatusBadge } from "@/ui/modules/tasks/TaskStatusBadge";
import { useBack } from "@/ui/navigation/useBack";
import { useTabTitle } from "@/ui/navigation/useTabTitle";
import { PeopleStack } from "./PeopleStack";
import { TaskActions } from "./TaskActions";

const createPeopleField = (label: string, people: readonly Person[]): DetailMetaProps => ({
  leading: <PeopleStack people={people} />,
  label,
  value: people.map(({ name }) => name).join(", "),
});

/** Such as "Monthly" or "One Time Task". */
export const getTaskFrequency = ({ periodKey, serviceFrequency }: Task) =>
  periodKey ? serviceFrequency : "One Time Task";

export function TaskHeader({ task }: { task: Task }) {
  useTabTitle(task.name);
  const { goBack, label } = useBack();
  const today = useToday();
  const dueDate = formatDateOnly(task.targetDate);
  return (
    <DetailHeader
      title={task.name}
      onBack={goBack}
      backLabel={label}
      chips={
        <>
          <span className="rounded-full bg-search px-2 py-px font-medium font-mono text-muted text-tiny">
            {shortTaskId(task.id)}
          </span>
          <TaskStatusBadge status={task.status} />
          {task.periodKey && <Badge variant="purple">{task.periodKey}</Badge>}
        </>
      }
      actions={<TaskActions task={task} />}
      meta={[
        { icon: Building2, hue: "blue", label: "Client", value: task.businessName },
        { icon: Briefcase, hue: "purple", label: "Service", value: task.serviceName },
        {
          icon: Calendar,
          hue: "orange",
          label: "Due date",
          value: isOverdue(task, today) ? <span className="text-danger">{dueDate}</span> : dueDate,
        },
        { icon: Repeat, hue: "teal", label: "Frequency", value: getTaskFrequency(task) },
        createPeopleField("Assignees", getTaskPeople(task, "Assignee")),
        createPeopleField("Reviewers", getTaskPeople(task, "Reviewer")),
      ]}
    />
  );
}
