import { ListChecks } from "lucide-react";
import type { TaskChecklistItem } from "@/contract/taskChecklistItems";
import type { Task } from "@/contract/tasks";
import {
  useMarkAllTaskChecklistItems,
  useRemoveTaskChecklistItem,
  useTaskChecklistItems,
  useUpdateTaskChecklistItem,
} from "@/ui/data/taskChecklistItems";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { QueryState } from "@/ui/records/QueryState";
import { useEntryDialog } from "@/ui/records/useEntryDialog";
import { useSaving } from "@/ui/records/useSaving";
import { AddChecklistItemDialog } from "./AddChecklistItemDialog";
import { SectionPanel } from "./SectionPanel";
import { TickRow } from "./TickRow";

/** What has to be done before the task is. */
export function ChecklistSection({ task }: { task: Task }) {
  const query = useTaskChecklistItems(task.id);
  const items = query.data ?? [];
  const update = useUpdateTaskChecklistItem().mutateAsync;
  const remove = useRemoveTaskChecklistItem().mutateAsync;
  const markAll = useSaving(useMarkAllTaskChecklistItems(task.id).mutateAsync, {
    errorTitle: "Could not update checklist",
  });
  const adding = useEntryDialog();

  return (
    <SectionPanel
      title="Checklist"
      count={query.data?.length}
      isForReading
      actions={
        <>
          <Button
            size="sm"
            disabled={items.length === 0 || markAll.isSaving}
            onClick={() => markAll.save(true)}
          >
            Mark All as Complete
          </Button>
          <Button size="sm" variant="tinted" onClick={adding.open}>
            Add
          </Button>
        </>
      }
    >
      {items.length > 0 ? (
        <ul>
          {items.map(({ id, title, completed }: TaskChecklistItem) => (
            <TickRow
              key={id}
              name={title}
              isTicked={completed}
              onTick={(completed) => update({ id, completed })}
              notTicked="Could not update checklist item"
              onRemove={() => remove(id)}
              notRemoved="Could not remove checklist item"
            />
          ))}
        </ul>
      ) : (
        <QueryState query={query} noun="the checklist">
          <EmptyState icon={ListChecks} title="No checklist items found." />
        </QueryState>
      )}
      {adding.dialog && <AddChecklistItemDialog taskId={task.id} {...adding.dialog} />}
    </SectionPanel>
  );
}
