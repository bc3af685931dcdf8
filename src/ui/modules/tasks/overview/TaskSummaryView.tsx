import { Download, ListTodo } from "lucide-react";
import { useMemo, useState } from "react";
import {
  computeStats,
  summarizeTaskGroups,
  TASK_GROUPS,
  type TaskGroupBy,
  type TaskGroupFilter,
  type TaskGroupStats,
} from "@/rules/tasks/taskGroups";
import { toDisplayTask } from "@/rules/tasks/taskRow";
import { useAuthStore } from "@/ui/data/authStore";
import { useTasks } from "@/ui/data/tasks";
import { useAssignableUsers } from "@/ui/data/team";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { compareNames, fullName } from "@/ui/kit/text";
import { useToday } from "@/ui/kit/useToday";
import { OwnTasksNote, useCanSeeAllTasks } from "@/ui/modules/tasks/OwnTasksNote";
import { ListToolbar } from "@/ui/records/ListToolbar";
import { QueryState } from "@/ui/records/QueryState";
import { useList } from "@/ui/records/useList";
import { summaryColumns } from "./summaryColumns";

const getSearchTexts = ({ group }: TaskGroupStats) => [group];

interface TaskSummaryViewProps {
  /** Called without a group if the user clicks on the grand total. */
  onSelectGroup: (group: TaskGroupFilter | undefined) => void;
}

/** Counts the tasks by status, for each assignee, client, service or another group. */
export function TaskSummaryView({ onSelectGroup }: TaskSummaryViewProps) {
  const query = useTasks();
  const tasks = useMemo(() => query.data?.map(toDisplayTask), [query.data]);
  const staff = useAssignableUsers().data;
  const userName = useAuthStore((store) => store.userName);
  const canSeeAllTasks = useCanSeeAllTasks();
  const [groupBy, setGroupBy] = useState<TaskGroupBy>("assignee");
  const today = useToday();

  const rows = useMemo(() => {
    // Staff members without tasks are shown too.
    const staffNames = canSeeAllTasks ? (staff ?? []).map(fullName) : [userName];
    const groups =
      tasks && summarizeTaskGroups(tasks, groupBy, today, groupBy === "assignee" ? staffNames : []);
    return groups
      ?.sort((one, other) => compareNames(one.group, other.group))
      .map((stats) => ({ id: stats.group, ...stats }));
  }, [tasks, groupBy, today, canSeeAllTasks, staff, userName]);
  const grandTotal = useMemo(() => computeStats("Grand Total", tasks ?? [], today), [tasks, today]);
  const list = useList(rows, { getSearchTexts, pageSize: 50 });

  function groupTasksBy(id: string) {
    setGroupBy(id as TaskGroupBy);
    list.changeQuery({ page: { ...list.query.page, pageIndex: 0 } });
  }

  return (
    <>
      <ListToolbar
        list={list}
        placeholder="Search…"
        startContent={
          <SegmentedTabs
            variant="pill"
            aria-label="Group by"
            items={TASK_GROUPS}
            value={groupBy}
            onValueChange={groupTasksBy}
            scrollable={false}
          />
        }
      >
        <Button size="lg" onClick={() => showComingSoonToast("Heat map view")}>
          Heat Map
        </Button>
        <Button size="lg" onClick={() => showComingSoonToast("Export summary")}>
          <Icon icon={Download} size={14} />
          Export
        </Button>
      </ListToolbar>
      <OwnTasksNote />
      <DataTable
        columns={summaryColumns(groupBy, rows && list.filteredRecords.length, grandTotal)}
        {...list.tableProps}
        rowHeight={40}
        onRowClick={({ group }) => onSelectGroup({ groupBy, group })}
        onTotalsClick={() => onSelectGroup(undefined)}
        fillHeight
        emptyState={
          <QueryState query={query} noun="tasks">
            <EmptyState
              icon={ListTodo}
              title="No rows"
              description={tasks?.length ? "No group matches your search." : "Add a task to see it here."}
            />
          </QueryState>
        }
      />
    </>
  );
}
