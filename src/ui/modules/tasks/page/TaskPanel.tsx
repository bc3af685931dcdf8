import type { Task } from "@/contract/tasks";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";
import { useTabState } from "@/ui/navigation/useTabState";
import { AuditTrailSection } from "./AuditTrailSection";

const TABS = [
  { id: "activity", label: "Activity", content: (task: Task) => <AuditTrailSection taskId={task.id} /> },
];

/** What is kept about the task, beside the work on it. */
export function TaskPanel({ task }: { task: Task }) {
  const [chosen, setTab] = useTabState("rightTab", "info");
  const tab = TABS.find(({ id }) => id === chosen) ?? TABS[0];
  return (
    <aside aria-label="Details" className="flex min-h-0 flex-col bg-card">
      <SegmentedTabs aria-label="Details" items={TABS} value={tab.id} onValueChange={setTab} />
      <div key={tab.id} className="min-h-0 flex-1 overflow-y-auto p-4">
        {tab.content(task)}
      </div>
    </aside>
  );
}
