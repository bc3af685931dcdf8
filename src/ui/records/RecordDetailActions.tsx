import { Trash2 } from "lucide-react";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { capitalize } from "@/ui/kit/text";
import { useSaving } from "./useSaving";

interface RecordDetailActionsProps {
  /** What the page shows, such as "license". */
  noun: string;
  onEdit: () => void;
  onDelete: () => Promise<unknown>;
  /** Called after the record was deleted, to leave the page. */
  onDeleted: () => void;
}

/** The buttons in the header of a `RegisterPage`. */
export function RecordDetailActions({ noun, onEdit, onDelete, onDeleted }: RecordDetailActionsProps) {
  const { save, isSaving } = useSaving(onDelete, {
    successMessage: `${capitalize(noun)} removed`,
    errorTitle: `Could not remove ${noun}`,
    close: onDeleted,
  });
  return (
    <>
      <Button onClick={onEdit}>Edit</Button>
      <Button variant="danger" title={`Delete ${noun}`} disabled={isSaving} onClick={() => save()}>
        <Icon icon={Trash2} size={14} />
        Delete
      </Button>
    </>
  );
}
