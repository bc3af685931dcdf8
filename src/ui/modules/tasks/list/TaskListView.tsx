import { CircleCheck, CirclePlay, Clock, EllipsisVertical, ListChecks, Send } from "lucide-react";
import { useMemo, useState } from "react";
import { ALL_CATEGORIES } from "@/rules/tasks/categories";
import type { TaskGroupFilter } from "@/rules/tasks/taskGroups";
import { type DisplayTask, toDisplayTask } from "@/rules/tasks/taskRow";
import { useDeleteTask, useTasks } from "@/ui/data/tasks";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { IconButton } from "@/ui/kit/IconButton";
import { tellComingSoon } from "@/ui/kit/overlays/toastStore";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { useToday } from "@/ui/kit/useToday";
import { compareNames } from "@/ui/kit/words";
import { CategoryPills } from "@/ui/modules/tasks/CategoryPills";
import { MonthSwitcher } from "@/ui/modules/tasks/MonthSwitcher";
import { openTask } from "@/ui/modules/tasks/openTask";
import { useChosen } from "@/ui/navigation/useChosen";
import { DeleteDialog } from "@/ui/records/DeleteDialog";
import { ListToolbar } from "@/ui/records/ListToolbar";
import { QueryState } from "@/ui/records/QueryState";
import { useList } from "@/ui/records/useList";
import { useSelection } from "@/ui/records/useSelection";
import { SelectedTasksBar } from "./SelectedTasksBar";
import { taskColumns } from "./taskColumns";
import { askedForGroup, taskFilters, textOf } from "./taskQuestion";

interface TaskListViewProps {
  /** The row of the summary that brought the user here. */
  groupFilter?: TaskGroupFilter;
}

/** The tasks of a month, or of all: found, opened, and deleted one by one or many at once. */
export function TaskListView({ groupFilter }: TaskListViewProps) {
  const query = useTasks();
  const today = useToday();
  const thisMonth = today.slice(0, 7);
  const [month, setMonth] = useChosen<string | null>(thisMonth, "list.month", groupFilter && (() => null));
  const tasks = useMemo(
    () =>
      query.data
        ?.map(toDisplayTask)
        .filter(({ targetDate }) => targetDate.startsWith(month ?? ""))
        .sort((one, other) => compareNames(one.name, other.name)),
    [query.data, month],
  );
  const list = useList(tasks, {
    textOf,
    filters: taskFilters,
    keep: "list",
    begin: groupFilter && ((kept) => askedForGroup(kept, groupFilter)),
  });
  const selection = useSelection(query.data);
  const [deleting, setDeleting] = useState<DisplayTask>();
  const deleteTask = useDeleteTask();

  function showMonth(month: string | null) {
    setMonth(month);
    list.ask({ page: { ...list.question.page, pageIndex: 0 } });
  }
  function clear() {
    setMonth(thisMonth);
    list.clear();
  }

  return (
    <>
      <CategoryPills
        value={list.question.chosen.category || ALL_CATEGORIES}
        onValueChange={(category) =>
          list.ask({ chosen: { category: category === ALL_CATEGORIES ? "" : category } })
        }
      />

      <StatCardStrip
        items={[
          { label: "Total", icon: ListChecks, ...list.card("status") },
          { label: "Pending", icon: Clock, tone: "neutral", ...list.card("status", "Pending") },
          { label: "In Progress", icon: CirclePlay, ...list.card("status", "In Progress") },
          {
            label: "Sent for Review",
            icon: Send,
            tone: "warning",
            ...list.card("status", "Sent for Review"),
          },
          { label: "Completed", icon: CircleCheck, tone: "success", ...list.card("status", "Completed") },
        ]}
      />

      <ListToolbar
        list={list}
        placeholder="Search task, client, service, person…"
        onClear={clear}
        lead={
          <>
            <MonthSwitcher month={month} onChange={showMonth} />
            <SelectedTasksBar taskIds={selection.ids} onClear={selection.clear} />
          </>
        }
      >
        <IconButton
          icon={EllipsisVertical}
          variant="secondary"
          size="icon"
          title="More task actions"
          onClick={() => tellComingSoon("More task actions")}
        />
      </ListToolbar>

      <DataTable
        columns={taskColumns({ today, onDelete: setDeleting })}
        {...list.table}
        {...selection.table}
        rowHeight={50}
        onRowClick={openTask}
        fillHeight
        emptyState={
          <QueryState query={query} what="tasks">
            <EmptyState
              icon={ListChecks}
              title="No tasks match"
              description="No tasks due in this month match. Switch month or adjust the filters."
              action={<Button onClick={clear}>Clear filters</Button>}
            />
          </QueryState>
        }
      />

      {deleting && (
        <DeleteDialog
          noun="task"
          name={deleting.name}
          description={`"${deleting.name}" will be removed. This can't be undone.`}
          onDelete={() => deleteTask.mutateAsync(deleting.id)}
          onClose={() => setDeleting(undefined)}
        />
      )}
    </>
  );
}
