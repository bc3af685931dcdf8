import { useMemo, useState } from "react";
import { shiftMonth, tasksByDueDate } from "@/rules/calendar/months";
import { type ProgressFilter, taskCategory, tasksDueInMonth } from "@/rules/calendar/tasksDueInMonth";
import { categoryHue } from "@/rules/services/categoryHue";
import { getTaskPeople, type Person } from "@/rules/tasks/taskPeople";
import { useTasks } from "@/ui/data/tasks";
import { CalendarChip } from "@/ui/kit/CalendarChip";
import { formatMonth } from "@/ui/kit/dates";
import { PillRadioGroup } from "@/ui/kit/fields/PillRadioGroup";
import { MonthArrowButton } from "@/ui/kit/MonthArrowButton";
import { MonthGrid } from "@/ui/kit/MonthGrid";
import { useToday } from "@/ui/kit/useToday";
import { openTask } from "@/ui/modules/tasks/openTask";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { QueryState } from "@/ui/records/QueryState";
import { ALL_USERS, CalendarPanel } from "./CalendarPanel";
import { SmallMonth } from "./SmallMonth";
import { TaskList } from "./TaskList";

const LAYOUTS = ["Month View", "List View"] as const;

const NO_ASSIGNEES: readonly Person[] = [];

/** Shows the tasks of a month by their due dates. */
export function CalendarView() {
  const query = useTasks();
  const today = useToday();
  const [month, setMonth] = useStateWithDefault(today.slice(0, 7));
  const [layout, setLayout] = useState<(typeof LAYOUTS)[number]>("Month View");
  const [userFilter, setUserFilter] = useState(ALL_USERS);
  const [progress, setProgress] = useState<ProgressFilter>("all");

  const assignees = useMemo(
    () => query.data?.flatMap((task) => getTaskPeople(task, "Assignee")),
    [query.data],
  );
  const tasksDue = useMemo(
    () => tasksDueInMonth(month, query.data ?? [], userFilter === ALL_USERS ? undefined : userFilter),
    [month, query.data, userFilter],
  );
  const shownTasks = tasksDue.tasks[progress];
  const tasksByDay = useMemo(() => tasksByDueDate(shownTasks), [shownTasks]);

  return (
    <div className="flex min-h-0 flex-1">
      <CalendarPanel
        today={today}
        onToday={() => setMonth(today.slice(0, 7))}
        assignees={assignees ?? NO_ASSIGNEES}
        userFilter={userFilter}
        onUserFilterChange={setUserFilter}
        progress={progress}
        onProgressChange={setProgress}
        getTaskCount={(progress) => query.data && tasksDue.tasks[progress].length}
        categories={tasksDue.categories}
      >
        <SmallMonth month={month} onMonthChange={setMonth} today={today} markedDays={tasksByDay} />
      </CalendarPanel>

      <div className="flex min-w-0 flex-1 flex-col bg-card">
        <header className="flex min-h-15 shrink-0 flex-wrap items-center gap-x-2 py-1 pr-5 pl-3 narrow:pr-4 short:min-h-11">
          <MonthArrowButton direction="previous" onClick={() => setMonth(shiftMonth(month, -1))} />
          <h1
            aria-live="polite"
            // Wide enough for the longest month, so that the arrows don't move.
            className="min-w-[7.6em] whitespace-nowrap text-center font-bold text-page text-primary tracking-[-0.02em] short:text-[20px] short:leading-7"
          >
            {formatMonth(month)}
          </h1>
          <MonthArrowButton direction="next" onClick={() => setMonth(shiftMonth(month, 1))} />
          <div className="ml-auto">
            <PillRadioGroup aria-label="Layout" options={LAYOUTS} value={layout} onValueChange={setLayout} />
          </div>
        </header>
        <QueryState query={query} noun="tasks">
          {layout === "List View" ? (
            <TaskList tasks={shownTasks} onOpen={openTask} />
          ) : (
            <MonthGrid month={month} today={today} entries={tasksByDay} collapsedLimit={2}>
              {(task) => (
                <CalendarChip
                  hue={categoryHue(taskCategory(task))}
                  name={task.name}
                  detail={task.status}
                  isDone={task.status === "Completed"}
                  onClick={() => openTask(task)}
                />
              )}
            </MonthGrid>
          )}
        </QueryState>
      </div>
    </div>
  );
}
