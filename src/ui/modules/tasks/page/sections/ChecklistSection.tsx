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
import { CheckboxRow } from "./CheckboxRow";
import { SectionPanel } from "./SectionPanel";

export function ChecklistSection({ task }: { task: Task }) {
  const query = useTaskChecklistItems(task.id);
  const items = query.data ?? [];
  const updateItem = useUpdateTaskChecklistItem().mutateAsync;
  const removeItem = useRemoveTaskChecklistItem().mutateAsync;
  const markAll = useSaving(useMarkAllTaskChecklistItems(task.id).mutateAsync, {
    errorTitle: "Could not update checklist",
  });
  const entryDialog = useEntryDialog();

  return (
    <SectionPanel
      title="Checklist"
      count={query.data?.length}
      isNarrow
      actions={
        <>
          <Button
            size="sm"
            disabled={items.length === 0 || markAll.isSaving}
            onClick={() => markAll.save(true)}
          >
            Mark All as Complete
          </Button>
          <Button size="sm" variant="tinted" onClick={entryDialog.open}>
            Add
          </Button>
        </>
      }
    >
      {items.length > 0 ? (
        <ul>
          {items.map(({ id, title, completed }: TaskChecklistItem) => (
            <CheckboxRow
              key={id}
              name={title}
              isChecked={completed}
              onCheckedChange={(completed) => updateItem({ id, completed })}
              checkErrorTitle="Could not update checklist item"
              onRemove={() => removeItem(id)}
              removeErrorTitle="Could not remove checklist item"
            />
          ))}
        </ul>
      ) : (
        <QueryState query={query} noun="the checklist">
          <EmptyState icon={ListChecks} title="No checklist items found." />
        </QueryState>
      )}
      {entryDialog.dialog && <AddChecklistItemDialog taskId={task.id} {...entryDialog.dialog} />}
    </SectionPanel>
  );
}
