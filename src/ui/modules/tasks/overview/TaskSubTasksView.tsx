import { CircleCheck, Clock, ListTree, Play } from "lucide-react";
import { EmptyState } from "@/ui/kit/EmptyState";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";

/** Always empty, because services can't have templates for sub-tasks yet. */
export const TaskSubTasksView = () => (
  <>
    <StatCardStrip
      items={[
        { label: "Total Sub-tasks", value: 0, icon: ListTree },
        { label: "Pending", value: 0, icon: Clock, tone: "warning" },
        { label: "In Progress", value: 0, icon: Play, tone: "neutral" },
        { label: "Completed", value: 0, icon: CircleCheck, tone: "success" },
      ]}
    />
    <EmptyState
      icon={ListTree}
      title="No rows"
      description="Sub-tasks appear here once a service with a sub-task template generates them."
    />
  </>
);
