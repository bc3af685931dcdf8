import { Trash2 } from "lucide-react";
import type { TodoPriority } from "@/contract/constants/todos";
import type { Todo } from "@/contract/todos";
import { useCompleteTodo, useDeleteTodo } from "@/ui/data/todos";
import { Badge, type BadgeVariant } from "@/ui/kit/Badge";
import { cn } from "@/ui/kit/cn";
import { formatDateOnly } from "@/ui/kit/dates";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { IconButton } from "@/ui/kit/IconButton";
import { useSaving } from "@/ui/records/useSaving";

const PRIORITY_BADGE: Record<TodoPriority, BadgeVariant> = {
  low: "neutral",
  medium: "warning",
  high: "danger",
};

interface TodoRowProps {
  todo: Todo;
  /** The due date of an open to-do is shown in red if it is earlier than `today`. */
  today: string;
}

export function TodoRow({ todo, today }: TodoRowProps) {
  const { title, dueDate, clientName, tag, recurrence, priority, status } = todo;
  const isOpen = status === "open";
  const completion = useSaving(useCompleteTodo().mutateAsync, {
    successMessage: "To-do completed",
    errorTitle: "Could not complete to-do",
  });
  const removal = useSaving(useDeleteTodo().mutateAsync, {
    successMessage: "To-do deleted",
    errorTitle: "Could not delete to-do",
  });
  const hasDetails = dueDate || clientName || tag || recurrence.enabled;

  return (
    <div className="flex h-14 items-center gap-3 px-4 hover:bg-tint">
      <Checkbox
        // A click on the title doesn't complete the to-do, because this can't be undone.
        aria-label={title}
        checked={status === "completed" || completion.isSaving}
        disabled={!isOpen || completion.isSaving}
        onCheckedChange={() => completion.save(todo.id)}
      />
      <div className="min-w-0 flex-1">
        <div className={cn("truncate", isOpen ? "font-semibold text-primary" : "font-medium text-subtle")}>
          {title}
        </div>
        {hasDetails && (
          <div className="flex h-5 items-center gap-2 text-faint text-small">
            {dueDate && (
              <time
                dateTime={dueDate}
                className={cn("shrink-0 font-mono", isOpen && dueDate < today && "font-semibold text-danger")}
              >
                {formatDateOnly(dueDate)}
              </time>
            )}
            {clientName && <span className="truncate">{clientName}</span>}
            {tag && (
              <Badge variant="info" className="min-w-0">
                <span className="truncate">{tag}</span>
              </Badge>
            )}
            {recurrence.enabled && <Badge>Recurring</Badge>}
          </div>
        )}
      </div>
      <Badge variant={PRIORITY_BADGE[priority]}>{priority}</Badge>
      <IconButton
        icon={Trash2}
        color="danger"
        title="Delete"
        aria-label={`Delete ${title}`}
        disabled={removal.isSaving}
        onClick={() => removal.save(todo.id)}
      />
    </div>
  );
}
