import { Briefcase, Building2, Calendar, Repeat } from "lucide-react";
import type { Task } from "@/contract/tasks";
import { Badge } from "@/ui/kit/Badge";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import { formatDateOnly } from "@/ui/kit/dates";
import { shortTaskId } from "@/ui/modules/tasks/rules/taskRow";
import { TaskStatusBadge } from "@/ui/modules/tasks/TaskStatusBadge";
import { useBack } from "@/ui/navigation/useBack";
import { useTabTitle } from "@/ui/navigation/useTabTitle";

export function TaskHeader({ task }: { task: Task }) {
  useTabTitle(task.name);
  const { goBack, label } = useBack();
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
      meta={[
        { icon: Building2, hue: "blue", label: "Client", value: task.businessName },
        { icon: Briefcase, hue: "purple", label: "Service", value: task.serviceName },
        { icon: Calendar, hue: "orange", label: "Due date", value: formatDateOnly(task.targetDate) },
        {
          icon: Repeat,
          hue: "teal",
          label: "Frequency",
          value: task.periodKey ? task.serviceFrequency : "One Time Task",
        },
      ]}
    />
  );
}
