import { useDeleteSecretarialRecord } from "@/ui/data/secretarial";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { useSaving } from "@/ui/records/useSaving";

interface DeleteEntryDialogProps {
  recordId: string;
  onDeleted?: () => void;
  onClose: () => void;
}

export function DeleteEntryDialog({ recordId, onDeleted, onClose }: DeleteEntryDialogProps) {
  const { save } = useSaving(useDeleteSecretarialRecord().mutateAsync, {
    successMessage: "Entry deleted",
    errorTitle: "Could not delete entry",
    close: onDeleted,
  });
  return (
    <ConfirmDialog
      tone="danger"
      title="Delete entry?"
      description="Delete this entry and its documents. This cannot be undone from the app."
      confirmLabel="Delete entry"
      onConfirm={() => save(recordId)}
      onClose={onClose}
    />
  );
}
