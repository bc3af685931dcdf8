import { Trash2 } from "lucide-react";
import { useState } from "react";
import { tasksHttpSource } from "@/ui/data/tasks";
import { Icon } from "@/ui/kit/Icon";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { pluralize } from "@/ui/kit/text";
import { SelectionBar, SelectionButton } from "@/ui/records/SelectionBar";
import { useBulkChange } from "@/ui/records/useBulkChange";

interface SelectedTasksBarProps {
  taskIds: string[];
  onClear: () => void;
}

export function SelectedTasksBar({ taskIds, onClear }: SelectedTasksBarProps) {
  const [isAsking, setIsAsking] = useState(false);
  const { processedCount, isRunning, run } = useBulkChange();

  async function remove() {
    await run({
      successTitle: "Tasks deleted",
      failureTitle: "Delete",
      noun: "task",
      outcome: "deleted",
      ids: taskIds,
      changeOne: tasksHttpSource.remove,
      resource: "tasks",
    });
    onClear();
  }

  return (
    <>
      <SelectionBar count={taskIds.length} processedCount={processedCount} onClear={onClear}>
        <SelectionButton variant="danger" disabled={isRunning} onClick={() => setIsAsking(true)}>
          <Icon icon={Trash2} size={13} />
          Delete
        </SelectionButton>
      </SelectionBar>
      {isAsking && (
        <ConfirmDialog
          onClose={() => setIsAsking(false)}
          tone="danger"
          title={`Delete ${pluralize(taskIds.length, "task")}?`}
          description="They will be removed. This can't be undone."
          confirmLabel="Delete"
          // The question closes at once: the bar shows that the work goes on.
          onConfirm={() => {
            remove();
          }}
        />
      )}
    </>
  );
}
