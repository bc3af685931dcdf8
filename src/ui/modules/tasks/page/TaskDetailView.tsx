import { useState } from "react";
import type { Task } from "@/contract/tasks";
import { useTaskDetail } from "@/ui/data/tasks";
import { LoadedRecord } from "@/ui/records/OpenRecord";
import { SectionNav } from "./SectionNav";
import { SectionStateContext } from "./sectionState";
import { TaskDetailsPanel } from "./TaskDetailsPanel";
import { TaskHeader } from "./TaskHeader";
import { TASK_SECTIONS } from "./taskSections";

export function TaskDetailView({ taskId }: { taskId: string }) {
  const query = useTaskDetail(taskId);
  return (
    <LoadedRecord query={query} noun="task">
      {(task) => <TaskPage task={task} />}
    </LoadedRecord>
  );
}

function TaskPage({ task }: { task: Task }) {
  const [section, setSection] = useState(TASK_SECTIONS[0]);
  const [budgetMinutes, setBudgetMinutes] = useState(0);
  const [sectionState] = useState(() => new Map<string, unknown>());

  return (
    <>
      <TaskHeader task={task} />
      <div className="grid min-h-0 flex-1 grid-cols-[250px_minmax(0,1fr)_340px] max-[1200px]:grid-cols-[56px_minmax(0,1fr)_320px]">
        <SectionNav task={task} budgetMinutes={budgetMinutes} value={section.id} onChange={setSection} />
        <section
          key={section.id}
          aria-label={section.label}
          className="overflow-y-auto border-faint border-x bg-card px-6 py-5 max-[1200px]:px-4 short:pt-3"
        >
          <SectionStateContext value={sectionState}>
            {section.content({ task, budgetMinutes, onBudgetChange: setBudgetMinutes })}
          </SectionStateContext>
        </section>
        <TaskDetailsPanel task={task} />
      </div>
    </>
  );
}
