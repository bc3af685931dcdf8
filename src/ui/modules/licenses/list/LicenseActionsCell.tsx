import { Pencil, Trash2 } from "lucide-react";
import type { License } from "@/contract/licenses";
import { useDeleteLicense } from "@/ui/data/licenses";
import { IconButton } from "@/ui/kit/IconButton";
import { useSaving } from "@/ui/records/useSaving";

interface LicenseActionsCellProps {
  row: License;
  onEdit: (license: License) => void;
}

export function LicenseActionsCell({ row, onEdit }: LicenseActionsCellProps) {
  const name = `${row.licenseName} of ${row.clientName}`;
  const removal = useSaving(useDeleteLicense().mutateAsync, {
    successMessage: "License removed",
    errorTitle: "Could not remove license",
  });
  return (
    <div className="flex justify-end">
      <IconButton
        icon={Pencil}
        title="Edit license"
        aria-label={`Edit license ${name}`}
        onClick={() => onEdit(row)}
      />
      <IconButton
        icon={Trash2}
        title="Delete license"
        aria-label={`Delete license ${name}`}
        color="danger"
        disabled={removal.isSaving}
        onClick={() => removal.save(row.id)}
      />
    </div>
  );
}
