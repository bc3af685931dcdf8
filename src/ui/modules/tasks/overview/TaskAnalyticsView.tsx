import { ChartColumn, Layers, type LucideIcon, TrendingUp, Users } from "lucide-react";
import { type ReactNode, useMemo, useState } from "react";
import type { TaskStatus } from "@/contract/constants/tasks";
import type { Task } from "@/contract/tasks";
import {
  type Count,
  countTasksByAssignee,
  countTasksByCategory,
  countTasksByStatus,
  onTimePercentByMonth,
  TASK_RANGES,
  type TaskCounter,
  type TaskRange,
} from "@/rules/tasks/taskCounts";
import { useTasks } from "@/ui/data/tasks";
import { BarList } from "@/ui/kit/charts/BarList";
import { Select } from "@/ui/kit/fields/Select";
import { HUE_CYCLE, HUES, type HueName } from "@/ui/kit/hues";
import { SectionCard } from "@/ui/kit/SectionCard";
import { startOfMinute, useClockValue } from "@/ui/kit/useClockValue";
import { QueryState } from "@/ui/records/QueryState";
import { LineChart } from "./LineChart";

const STATUS_FILL: Record<TaskStatus, string> = {
  Pending: "bg-[var(--border-input)]",
  "In Progress": "bg-warning",
  "Sent for Review": "bg-success",
  "Return for Correction": "bg-warning",
  Completed: "bg-success",
  "On Hold": "bg-[var(--border-input)]",
  Cancelled: "bg-danger",
};

const renderRankedBars = (counts: Count[]) => (
  <BarList bars={counts.map((count, index) => ({ ...count, fill: HUES[HUE_CYCLE[index]].solid }))} />
);

/** Charts about the firm's tasks, each with its own time range. */
export function TaskAnalyticsView() {
  const query = useTasks();
  const tasks = query.data ?? [];
  return (
    <QueryState query={query} noun="tasks">
      <div className="grid grid-cols-2 gap-3">
        <ChartPanel
          title="Tasks by status"
          icon={ChartColumn}
          hue="blue"
          tasks={tasks}
          countTasks={countTasksByStatus}
        >
          {(counts) => (
            <BarList bars={counts.map((count) => ({ ...count, fill: STATUS_FILL[count.label] }))} />
          )}
        </ChartPanel>
        <ChartPanel
          title="Tasks by assignee"
          icon={Users}
          hue="purple"
          tasks={tasks}
          countTasks={countTasksByAssignee}
        >
          {renderRankedBars}
        </ChartPanel>
        <ChartPanel
          title="On-time completion trend"
          icon={TrendingUp}
          hue="green"
          tasks={tasks}
          countTasks={onTimePercentByMonth}
        >
          {(months) => <LineChart months={months} />}
        </ChartPanel>
        <ChartPanel
          title="Category breakdown"
          icon={Layers}
          hue="orange"
          tasks={tasks}
          countTasks={countTasksByCategory}
        >
          {renderRankedBars}
        </ChartPanel>
      </div>
    </QueryState>
  );
}

interface ChartPanelProps<Label extends string> {
  title: string;
  icon: LucideIcon;
  hue: HueName;
  tasks: readonly Task[];
  countTasks: TaskCounter<Label>;
  children: (counts: Count<Label>[]) => ReactNode;
}

function ChartPanel<Label extends string>({
  title,
  icon,
  hue,
  tasks,
  countTasks,
  children,
}: ChartPanelProps<Label>) {
  const [range, setRange] = useState<TaskRange>("30");
  const now = useClockValue(startOfMinute);
  const counts = useMemo(() => countTasks(tasks, range, new Date(now)), [tasks, range, countTasks, now]);
  return (
    <SectionCard
      title={title}
      icon={icon}
      hue={hue}
      actions={
        <div className="w-36">
          <Select
            aria-label={`Period of ${title}`}
            options={TASK_RANGES}
            value={range}
            onValueChange={(value) => setRange(value as TaskRange)}
          />
        </div>
      }
    >
      <div className="min-h-64 px-4 pb-4">
        {counts.length > 0 ? (
          children(counts)
        ) : (
          <p className="grid h-60 place-items-center rounded-card border border-subtle border-dashed text-faint">
            No data for this range
          </p>
        )}
      </div>
    </SectionCard>
  );
}
