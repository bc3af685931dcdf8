import type { Task } from "@/contract/tasks";
import { taskCategory } from "@/rules/calendar/tasksDueInMonth";
import { categoryHue } from "@/rules/services/categoryHue";
import { cn } from "@/ui/kit/cn";
import { formatDayOfMonth } from "@/ui/kit/dates";
import { HUES } from "@/ui/kit/hues";
import { SingleLineName } from "@/ui/kit/SingleLineName";
import { VirtualList } from "@/ui/kit/tables/VirtualList";
import { TaskStatusBadge } from "@/ui/modules/tasks/TaskStatusBadge";

interface TaskListProps {
  /** Sorted by due date. */
  tasks: readonly Task[];
  onOpen: (task: Task) => void;
}

export const TaskList = ({ tasks, onOpen }: TaskListProps) => (
  <div className="flex min-h-0 flex-1 flex-col border-faint border-t">
    {tasks.length === 0 ? (
      <p className="px-4 py-8 text-center text-faint">No tasks scheduled this month.</p>
    ) : (
      <VirtualList label="Tasks of the month" rows={tasks}>
        {(task) => (
          <button
            type="button"
            onClick={() => onOpen(task)}
            className="flex h-13 w-full items-center gap-3 px-5 text-left hover:bg-tint focus-visible:-outline-offset-2 narrow:px-4"
          >
            <span
              className={cn("size-2 shrink-0 rounded-full", HUES[categoryHue(taskCategory(task))].solid)}
            />
            <span className="min-w-0 flex-1">
              <span className="block truncate font-semibold text-primary">
                <SingleLineName name={task.name} />
              </span>
              <span className="block truncate text-faint text-small leading-4">
                {task.businessName || "—"} · {formatDayOfMonth(task.targetDate ?? "")}
              </span>
            </span>
            <TaskStatusBadge status={task.status} />
          </button>
        )}
      </VirtualList>
    )}
  </div>
);
