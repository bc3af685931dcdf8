import { CircleCheck, CirclePlay, Clock, EllipsisVertical, ListChecks, Send } from "lucide-react";
import { useMemo, useState } from "react";
import { ALL_CATEGORIES } from "@/rules/tasks/categories";
import type { TaskGroupFilter } from "@/rules/tasks/taskGroups";
import { type DisplayTask, toDisplayTask } from "@/rules/tasks/taskRow";
import { useDeleteTask, useTasks } from "@/ui/data/tasks";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { IconButton } from "@/ui/kit/IconButton";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { compareNames } from "@/ui/kit/text";
import { useToday } from "@/ui/kit/useToday";
import { CategoryPills } from "@/ui/modules/tasks/CategoryPills";
import { MonthSwitcher } from "@/ui/modules/tasks/MonthSwitcher";
import { openTask } from "@/ui/modules/tasks/openTask";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { DeleteDialog } from "@/ui/records/DeleteDialog";
import { ListToolbar } from "@/ui/records/ListToolbar";
import { QueryState } from "@/ui/records/QueryState";
import { useList } from "@/ui/records/useList";
import { useSelection } from "@/ui/records/useSelection";
import { SelectedTasksBar } from "./SelectedTasksBar";
import { taskColumns } from "./taskColumns";
import { applyGroupFilter, getSearchTexts, taskFilters } from "./taskFilters";

interface TaskListViewProps {
  /** The group that the user has clicked in the summary. */
  groupFilter?: TaskGroupFilter;
}

export function TaskListView({ groupFilter }: TaskListViewProps) {
  const query = useTasks();
  const today = useToday();
  const thisMonth = today.slice(0, 7);
  const [month, setMonth] = useStateWithDefault<string | null>(
    thisMonth,
    "list.month",
    groupFilter && (() => null),
  );
  const tasks = useMemo(
    () =>
      query.data
        ?.map(toDisplayTask)
        .filter(({ targetDate }) => targetDate.startsWith(month ?? ""))
        .sort((one, other) => compareNames(one.name, other.name)),
    [query.data, month],
  );
  const list = useList(tasks, {
    getSearchTexts,
    filters: taskFilters,
    stateKey: "list",
    adjustStored: groupFilter && ((storedQuery) => applyGroupFilter(storedQuery, groupFilter)),
  });
  const selection = useSelection(query.data);
  const [taskToDelete, setTaskToDelete] = useState<DisplayTask>();
  const deleteTask = useDeleteTask();

  function changeMonth(month: string | null) {
    setMonth(month);
    list.changeQuery({ page: { ...list.query.page, pageIndex: 0 } });
  }
  function clearFilters() {
    setMonth(thisMonth);
    list.clear();
  }

  return (
    <>
      <CategoryPills
        value={list.query.chosen.category || ALL_CATEGORIES}
        onValueChange={(category) =>
          list.changeQuery({ chosen: { category: category === ALL_CATEGORIES ? "" : category } })
        }
      />

      <StatCardStrip
        items={[
          { label: "Total", icon: ListChecks, ...list.cardProps("status") },
          { label: "Pending", icon: Clock, tone: "neutral", ...list.cardProps("status", "Pending") },
          { label: "In Progress", icon: CirclePlay, ...list.cardProps("status", "In Progress") },
          {
            label: "Sent for Review",
            icon: Send,
            tone: "warning",
            ...list.cardProps("status", "Sent for Review"),
          },
          {
            label: "Completed",
            icon: CircleCheck,
            tone: "success",
            ...list.cardProps("status", "Completed"),
          },
        ]}
      />

      <ListToolbar
        list={list}
        placeholder="Search task, client, service, person…"
        onClear={clearFilters}
        startContent={
          <>
            <MonthSwitcher month={month} onChange={changeMonth} />
            <SelectedTasksBar taskIds={selection.ids} onClear={selection.clear} />
          </>
        }
      >
        <IconButton
          icon={EllipsisVertical}
          variant="secondary"
          size="icon"
          title="More task actions"
          onClick={() => showComingSoonToast("More task actions")}
        />
      </ListToolbar>

      <DataTable
        columns={taskColumns({ today, onDelete: setTaskToDelete })}
        {...list.tableProps}
        {...selection.tableProps}
        rowHeight={50}
        onRowClick={openTask}
        fillHeight
        emptyState={
          <QueryState query={query} noun="tasks">
            <EmptyState
              icon={ListChecks}
              title="No tasks match"
              description="No tasks due in this month match. Switch month or adjust the filters."
              action={<Button onClick={clearFilters}>Clear filters</Button>}
            />
          </QueryState>
        }
      />

      {taskToDelete && (
        <DeleteDialog
          noun="task"
          name={taskToDelete.name}
          description={`"${taskToDelete.name}" will be removed. This can't be undone.`}
          onDelete={() => deleteTask.mutateAsync(taskToDelete.id)}
          onClose={() => setTaskToDelete(undefined)}
        />
      )}
    </>
  );
}
