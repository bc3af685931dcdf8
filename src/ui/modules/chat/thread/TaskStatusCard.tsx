import { Sparkles } from "lucide-react";
import type { ReactNode } from "react";
import type { ChatTaskTag } from "@/contract/chat";
import { isOverdue } from "@/rules/tasks/isOpen";
import { Button } from "@/ui/kit/Button";
import { formatDateOnly } from "@/ui/kit/dates";
import { Icon } from "@/ui/kit/Icon";
import { useToday } from "@/ui/kit/useToday";
import { useShellStore } from "@/ui/navigation/shellStore";
import { displayId, headline } from "./taskTag";

/** The status of a tagged task, with a button that opens the task. */
export function TaskStatusCard({ task }: { task: ChatTaskTag }) {
  const openView = useShellStore((store) => store.openView);
  const today = useToday();
  return (
    <article className="w-full overflow-hidden rounded-card rounded-tl-[4px] border border-subtle bg-card">
      <p className="flex h-7 items-center gap-1.5 bg-tint px-3.5 text-[11.5px] text-subtle">
        <Icon icon={Sparkles} size={13} />
        System Generated
      </p>
      <h3 className="mx-3.5 mt-2 mb-1 font-bold text-heading text-primary">{headline(task, today)}</h3>
      <div className="flex items-end pb-3 max-[1200px]:block">
        <dl className="min-w-0 flex-1 pr-2 pl-3.5">
          <FieldRow label="Task ID" value={<span className="font-mono">{displayId(task)}</span>} />
          <FieldRow label="Task Name" value={task.name} />
          <FieldRow label="Client Name" value={task.clientName} />
          <FieldRow label="Service Name" value={task.serviceName} />
          {isOverdue(task, today) && <FieldRow label="Due Date" value={formatDateOnly(task.targetDate)} />}
        </dl>
        <Button
          size="sm"
          className="mr-3 max-[1200px]:mt-2 max-[1200px]:ml-3.5"
          onClick={() => openView({ kind: "taskDetail", taskId: task.id })}
        >
          View Details
        </Button>
      </div>
    </article>
  );
}

const FieldRow = ({ label, value }: { label: string; value: ReactNode }) => (
  <div className="flex text-control leading-5">
    <dt className="w-26 shrink-0 text-subtle">{label}:</dt>
    <dd className="wrap-anywhere min-w-0 font-semibold text-primary">{value}</dd>
  </div>
);
