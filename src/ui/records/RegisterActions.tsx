import { Trash2 } from "lucide-react";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { capitalized } from "@/ui/kit/words";
import { useSaving } from "./useSaving";

interface RegisterActionsProps {
  /** What the page shows: "license". */
  noun: string;
  onEdit: () => void;
  onDelete: () => Promise<unknown>;
  /** Leaves the page once there is nothing left to show. */
  onDeleted: () => void;
}

/** What can be done with the thing that a `RegisterPage` shows, in its header. */
export function RegisterActions({ noun, onEdit, onDelete, onDeleted }: RegisterActionsProps) {
  const { save, isSaving } = useSaving(onDelete, {
    done: `${capitalized(noun)} removed`,
    failed: `Could not remove ${noun}`,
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
