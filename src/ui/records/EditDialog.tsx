import { type ReactNode, useId } from "react";
import { Button } from "@/ui/kit/Button";
import { Dialog } from "@/ui/kit/Dialog";

interface EditDialogProps {
  title: string;
  onClose: () => void;
  onSave: () => void;
  saving: boolean;
  canSave?: boolean;
  saveLabel?: string;
  width?: number;
  children: ReactNode;
}

/** A form over one record. It is open while it exists, and stays while it saves. */
export function EditDialog({
  title,
  onClose,
  onSave,
  saving,
  canSave = true,
  saveLabel = "Save",
  width = 720,
  children,
}: EditDialogProps) {
  const formId = useId();
  return (
    <Dialog
      open
      onOpenChange={() => saving || onClose()}
      title={title}
      width={width}
      footer={
        <>
          <Button size="sm" disabled={saving} onClick={onClose}>
            Cancel
          </Button>
          <Button size="sm" variant="primary" type="submit" form={formId} disabled={saving || !canSave}>
            {saving ? "Saving…" : saveLabel}
          </Button>
        </>
      }
    >
      <form
        id={formId}
        noValidate
        onSubmit={(event) => {
          event.preventDefault();
          onSave();
        }}
      >
        {children}
      </form>
    </Dialog>
  );
}
