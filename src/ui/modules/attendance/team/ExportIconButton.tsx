import { Download } from "lucide-react";
import { IconButton } from "@/ui/kit/IconButton";
import { useSaving } from "@/ui/records/useSaving";

interface ExportIconButtonProps {
  title: string;
  /** Returns false if the user cancels. */
  exportFile: () => Promise<boolean>;
  successMessage: string;
  /** True while the data to export is loading. */
  disabled?: boolean;
}

export function ExportIconButton({ title, exportFile, successMessage, disabled }: ExportIconButtonProps) {
  const { save, isSaving } = useSaving(exportFile, {
    successMessage: (isWritten) => isWritten && successMessage,
    errorTitle: "Could not export",
  });
  return (
    <IconButton
      icon={Download}
      variant="secondary"
      size="icon"
      title={title}
      aria-busy={isSaving}
      disabled={disabled || isSaving}
      onClick={() => save()}
    />
  );
}
