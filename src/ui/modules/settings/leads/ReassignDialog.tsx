import { useState } from "react";
import { Button } from "@/ui/kit/Button";
import { Select } from "@/ui/kit/fields/Select";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { Dialog } from "@/ui/kit/overlays/Dialog";

interface ReassignDialogProps {
  field: "stage" | "status";
  /** The stage or status that the user deletes. */
  fromLabel: string;
  options: readonly string[];
  isMoving: boolean;
  onDone: (label: string) => void;
  onClose: () => void;
}

/** Asks for the new stage or status of the leads whose current one is deleted. */
export function ReassignDialog({
  field,
  fromLabel,
  options,
  isMoving,
  onDone,
  onClose,
}: ReassignDialogProps) {
  const [selectedLabel = options[0], setSelectedLabel] = useState<string>();
  // Another user may have deleted the selected option in the meantime.
  const targetLabel = options.includes(selectedLabel) ? selectedLabel : undefined;
  return (
    <Dialog
      title={`Delete "${fromLabel}"`}
      width={440}
      hasUnsavedInput={selectedLabel !== options[0]}
      onClose={onClose}
      isSaving={isMoving}
      footer={
        <>
          <Button size="sm" disabled={isMoving} onClick={onClose}>
            Cancel
          </Button>
          <Button
            size="sm"
            variant="danger"
            disabled={isMoving || !targetLabel}
            onClick={() => targetLabel && onDone(targetLabel)}
          >
            {isMoving ? "Moving leads…" : "Delete & Reassign"}
          </Button>
        </>
      }
    >
      <p className="mb-3 text-subtle">
        Leads are currently using this {field}. Choose where they should move before "{fromLabel}" is removed.
      </p>
      <Select
        aria-label="Move leads to"
        options={optionsFromNames(options)}
        value={targetLabel}
        onValueChange={setSelectedLabel}
      />
    </Dialog>
  );
}
