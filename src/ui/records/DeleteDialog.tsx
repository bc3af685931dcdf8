import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { capitalize } from "@/ui/kit/text";
import { useSaving } from "./useSaving";

interface DeleteDialogProps {
  /** What is deleted, such as "client". */
  noun: string;
  name?: string;
  description: string;
  onDelete: () => Promise<unknown>;
  onClose: () => void;
}

/** Asks for confirmation, deletes a record, and shows the result in a toast. */
export function DeleteDialog({ noun, name, description, onDelete, onClose }: DeleteDialogProps) {
  const { save } = useSaving(onDelete, {
    successMessage: { title: `${capitalize(noun)} deleted`, body: name },
    errorTitle: `Could not delete ${noun}`,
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
