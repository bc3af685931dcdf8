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
  content: (groupSelection: GroupSelection) => ReactNode;
}

/** Connects the summary with the task list: a click on a group in the summary lists its tasks. */
interface GroupSelection {
  groupFilter: TaskGroupFilter | undefined;
  /** Without a group, the list keeps its last filters. */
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

const openActivityLog = () =>
  useShellStore.getState().openView({ kind: "activityLog", module: "Tasks" }, "Activity Log — Tasks");

export function TaskModuleView() {
  const [selectedId, setSelectedId] = useTabState("tab", TABS[0].id);
  const { id: activeId, content } = TABS.find(({ id }) => id === selectedId) ?? TABS[0];
  const entryDialog = useEntryDialog();
  const [groupFilter, setGroupFilter] = useState<TaskGroupFilter>();

  function showInList(group: TaskGroupFilter | undefined) {
    setGroupFilter(group);
    setSelectedId("list");
  }

  return (
    <>
      <PageActions>
        <Button onClick={openActivityLog}>
          <Icon icon={History} size={14} />
          Activity
        </Button>
        <Button variant="primary" title="Add task (Ctrl T)" onClick={entryDialog.open}>
          <Icon icon={Plus} size={14} />
          Add task
        </Button>
      </PageActions>
      {entryDialog.dialog && <AddTaskDialog {...entryDialog.dialog} />}
      <ModuleTabs
        aria-label="Tasks"
        items={TABS}
        value={activeId}
        onValueChange={setSelectedId}
        scrollable={false}
      />
      <ScreenBody key={activeId}>{content({ groupFilter, showInList })}</ScreenBody>
    </>
  );
}
