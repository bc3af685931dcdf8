import { ConfirmDialog } from "@/ui/kit/ConfirmDialog";
import { tellFailure, useToastStore } from "@/ui/kit/toastStore";
import { capitalized } from "@/ui/kit/words";

interface DeleteDialogProps {
  /** What goes: "client". */
  noun: string;
  name: string;
  description: string;
  onDelete: () => Promise<unknown>;
  onClose: () => void;
}

/** Asks before one record is deleted, and tells how that went. It is open while it exists. */
export function DeleteDialog({ noun, name, description, onDelete, onClose }: DeleteDialogProps) {
  async function remove() {
    try {
      await onDelete();
      useToastStore.getState().push({ title: `${capitalized(noun)} deleted`, body: name, tone: "success" });
    } catch (error) {
      tellFailure(`Could not delete ${noun}`, error);
    }
  }

  return (
    <ConfirmDialog
      open
      onOpenChange={onClose}
      tone="danger"
      title={`Delete ${noun}?`}
      description={description}
      confirmLabel="Delete"
      onConfirm={remove}
    />
  );
}
