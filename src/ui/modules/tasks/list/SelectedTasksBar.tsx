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
  const [isConfirming, setIsConfirming] = useState(false);
  const { processedCount, isRunning, run } = useBulkChange();

  async function deleteTasks() {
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
        <SelectionButton variant="danger" disabled={isRunning} onClick={() => setIsConfirming(true)}>
          <Icon icon={Trash2} size={13} />
          Delete
        </SelectionButton>
      </SelectionBar>
      {isConfirming && (
        <ConfirmDialog
          onClose={() => setIsConfirming(false)}
          tone="danger"
          title={`Delete ${pluralize(taskIds.length, "task")}?`}
          description="They will be removed. This can't be undone."
          confirmLabel="Delete"
          // Doesn't return the promise, so that the dialog closes immediately. The bar shows the progress.
          onConfirm={() => {
            deleteTasks();
          }}
        />
      )}
    </>
  );
}
