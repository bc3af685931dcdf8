import { Eye, Pencil, Trash2 } from "lucide-react";
import type { Dsc } from "@/contract/dsc";
import { useDeleteDsc, useRevealDscPassword } from "@/ui/data/dsc";
import { IconButton } from "@/ui/kit/IconButton";
import { useRevealPasswordInToast } from "@/ui/records/revealPassword";
import { useSaving } from "@/ui/records/useSaving";

interface DscActionsCellProps {
  row: Dsc;
  onEdit: (dsc: Dsc) => void;
}

export function DscActionsCell({ row, onEdit }: DscActionsCellProps) {
  const { id, holderName } = row;
  const reveal = useRevealPasswordInToast(row, holderName, useRevealDscPassword());
  const removal = useSaving(useDeleteDsc().mutateAsync, {
    successMessage: "DSC removed",
    errorTitle: "Could not remove DSC",
  });
  return (
    <div className="flex justify-end">
      <IconButton
        icon={Eye}
        title="Reveal password"
        aria-label={`Reveal password of ${holderName}`}
        disabled={reveal.isSaving}
        onClick={reveal.show}
      />
      <IconButton
        icon={Pencil}
        title="Edit DSC"
        aria-label={`Edit DSC of ${holderName}`}
        onClick={() => onEdit(row)}
      />
      <IconButton
        icon={Trash2}
        title="Delete DSC"
        aria-label={`Delete DSC of ${holderName}`}
        color="danger"
        disabled={removal.isSaving}
        onClick={() => removal.save(id)}
      />
    </div>
  );
}
