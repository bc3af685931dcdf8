import { Download } from "lucide-react";
import { IconButton } from "@/ui/kit/IconButton";
import { useSaving } from "@/ui/records/useSaving";

interface ExportIconButtonProps {
  title: string;
  /** Tells whether a file was written: the user may change his mind. */
  write: () => Promise<boolean>;
  done: string;
  /** While what it would hold is still loading. */
  disabled?: boolean;
}

export function ExportIconButton({ title, write, done, disabled }: ExportIconButtonProps) {
  const { save, isSaving } = useSaving(write, {
    successMessage: (isWritten) => isWritten && done,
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
