import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { capitalized } from "@/ui/kit/words";
import { useSaving } from "./useSaving";

interface DeleteDialogProps {
  /** What goes: "client". */
  noun: string;
  name?: string;
  description: string;
  onDelete: () => Promise<unknown>;
  onClose: () => void;
}

/** Asks before one record is deleted, and tells how that went. */
export function DeleteDialog({ noun, name, description, onDelete, onClose }: DeleteDialogProps) {
  const { save } = useSaving(onDelete, {
    done: { title: `${capitalized(noun)} deleted`, body: name },
    failed: `Could not delete ${noun}`,
  });

  return (
    <ConfirmDialog
      onClose={onClose}
      tone="danger"
      title={`Delete ${noun}?`}
      description={description}
      confirmLabel="Delete"
      onConfirm={save}
    />
  );
}
