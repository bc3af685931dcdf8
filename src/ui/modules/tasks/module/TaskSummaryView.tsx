import { ListTodo } from "lucide-react";
import { useMemo, useState } from "react";
import { useTasks } from "@/ui/data/tasks";
import { nameColumn, numberColumn } from "@/ui/kit/columns";
import { DataTable } from "@/ui/kit/DataTable";
import { localTodayIso } from "@/ui/kit/dates";
import { EmptyState } from "@/ui/kit/EmptyState";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";
import { compareNames } from "@/ui/kit/words";
import {
  computeStats,
  groupKeysOf,
  TASK_GROUPS,
  type TaskGroupBy,
  type TaskGroupFilter,
  type TaskGroupStats,
} from "@/ui/modules/tasks/rules/taskGroups";
import { type DisplayTask, toDisplayTask } from "@/ui/modules/tasks/rules/taskRow";
import { QueryState } from "@/ui/records/QueryState";

interface TaskSummaryViewProps {
  onSelectGroup: (group: TaskGroupFilter | undefined) => void;
}

/** The firm's tasks, counted by whom or what they are for. */
export function TaskSummaryView({ onSelectGroup }: TaskSummaryViewProps) {
  const query = useTasks();
  const [groupBy, setGroupBy] = useState<TaskGroupBy>("assignee");
  const today = localTodayIso();
  const rows = useMemo(() => {
    const groups = new Map<string, DisplayTask[]>();
    for (const task of (query.data ?? []).map(toDisplayTask)) {
      for (const key of groupKeysOf(task, groupBy)) {
        const group = groups.get(key);
        if (group) group.push(task);
        else groups.set(key, [task]);
      }
    }
    return [...groups]
      .sort(([a], [b]) => compareNames(a, b))
      .map(([group, tasks]) => ({ id: group, ...computeStats(group, tasks, today) }));
  }, [query.data, groupBy, today]);
  return (
    <>
      <SegmentedTabs
        variant="pill"
        aria-label="Group by"
        items={TASK_GROUPS}
        value={groupBy}
        onValueChange={(id) => setGroupBy(id as TaskGroupBy)}
      />
      <DataTable
        columns={[
          nameColumn<TaskGroupStats>("Group", ({ group }) => group),
          numberColumn<TaskGroupStats>("Total", ({ total }) => total),
        ]}
        data={rows}
        onRowClick={({ group }) => onSelectGroup({ groupBy, group })}
        emptyState={
          <QueryState query={query} what="tasks">
            <EmptyState icon={ListTodo} title="No rows" />
          </QueryState>
        }
      />
    </>
  );
}
