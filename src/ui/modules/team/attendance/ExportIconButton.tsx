import { Download } from "lucide-react";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { useSaving } from "@/ui/records/useSaving";

interface ExportIconButtonProps {
  title: string;
  /** Tells whether a file was written: the user may change his mind. */
  write: () => Promise<boolean>;
  done: string;
}

export function ExportIconButton({ title, write, done }: ExportIconButtonProps) {
  const { save, isSaving } = useSaving(write, {
    done: (isWritten) => isWritten && done,
    failed: "Could not export",
  });
  return (
    <Button
      size="icon"
      title={title}
      aria-label={title}
      aria-busy={isSaving}
      disabled={isSaving}
      onClick={() => save()}
    >
      <Icon icon={Download} size={15} />
    </Button>
  );
}
