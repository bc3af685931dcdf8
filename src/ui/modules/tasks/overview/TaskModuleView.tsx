import { History, Plus } from "lucide-react";
import { type ReactNode, useState } from "react";
import type { TaskGroupFilter } from "@/rules/tasks/taskGroups";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { ModuleTabs } from "@/ui/kit/ModuleTabs";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { AddTaskDialog } from "@/ui/modules/tasks/add/AddTaskDialog";
import { TaskListView } from "@/ui/modules/tasks/list/TaskListView";
import { TaskRecurringView } from "@/ui/modules/tasks/recurring/TaskRecurringView";
import { PageActions } from "@/ui/navigation/PageActions";
import { useShellStore } from "@/ui/navigation/shellStore";
import { useTabState } from "@/ui/navigation/useTabState";
import { useEntryDialog } from "@/ui/records/useEntryDialog";
import { TaskAnalyticsView } from "./TaskAnalyticsView";
import { TaskSubTasksView } from "./TaskSubTasksView";
import { TaskSummaryView } from "./TaskSummaryView";

interface TaskTab {
  id: string;
  label: string;
  content: (groups: GroupChoice) => ReactNode;
}

/** How the summary sends the user on to the list. */
interface GroupChoice {
  groupFilter: TaskGroupFilter | undefined;
  /** Without a group the list is as the user left it. */
  showInList: (group: TaskGroupFilter | undefined) => void;
}

const TABS: TaskTab[] = [
  {
    id: "summary",
    label: "Summary",
    content: ({ showInList }) => <TaskSummaryView onSelectGroup={showInList} />,
  },
  {
    id: "list",
    label: "Task List",
    content: ({ groupFilter }) => <TaskListView groupFilter={groupFilter} />,
  },
  { id: "subtasks", label: "Sub Tasks", content: () => <TaskSubTasksView /> },
  { id: "recurring", label: "Recurring", content: () => <TaskRecurringView /> },
  { id: "analytics", label: "Analytics", content: () => <TaskAnalyticsView /> },
];

const showActivity = () =>
  useShellStore.getState().openView({ kind: "activityLog", module: "Tasks" }, "Activity Log — Tasks");

/** The firm's tasks: summed up, listed and looked at over time. */
export function TaskModuleView() {
  const [chosen, setTab] = useTabState("tab", TABS[0].id);
  const { id: tab, content } = TABS.find(({ id }) => id === chosen) ?? TABS[0];
  const newTask = useEntryDialog();
  const [groupFilter, setGroupFilter] = useState<TaskGroupFilter>();

  function showInList(group: TaskGroupFilter | undefined) {
    setGroupFilter(group);
    setTab("list");
  }

  return (
    <>
      <PageActions>
        <Button onClick={showActivity}>
          <Icon icon={History} size={14} />
          Activity
        </Button>
        <Button variant="primary" title="Add task (Ctrl T)" onClick={newTask.open}>
          <Icon icon={Plus} size={14} />
          Add task
        </Button>
      </PageActions>
      {newTask.dialog && <AddTaskDialog {...newTask.dialog} />}
      <ModuleTabs aria-label="Tasks" items={TABS} value={tab} onValueChange={setTab} scrollable={false} />
      <ScreenBody key={tab}>{content({ groupFilter, showInList })}</ScreenBody>
    </>
  );
}
