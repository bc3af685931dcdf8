import { useState } from "react";
import { Button } from "@/ui/kit/Button";
import { Select } from "@/ui/kit/fields/Select";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { Dialog } from "@/ui/kit/overlays/Dialog";

interface ReassignDialogProps {
  field: "stage" | "status";
  /** What is deleted. */
  fromLabel: string;
  options: readonly string[];
  isMoving: boolean;
  onDone: (label: string) => void;
  onClose: () => void;
}

/** Asks where the leads go whose stage or status is deleted. */
export function ReassignDialog({
  field,
  fromLabel,
  options,
  isMoving,
  onDone,
  onClose,
}: ReassignDialogProps) {
  const [chosen = options[0], setChosen] = useState<string>();
  // A colleague may have deleted it meanwhile.
  const to = options.includes(chosen) ? chosen : undefined;
  return (
    <Dialog
      title={`Delete "${fromLabel}"`}
      width={440}
      hasUnsavedInput={chosen !== options[0]}
      onClose={onClose}
      isSaving={isMoving}
      footer={
        <>
          <Button size="sm" disabled={isMoving} onClick={onClose}>
            Cancel
          </Button>
          <Button size="sm" variant="danger" disabled={isMoving || !to} onClick={() => to && onDone(to)}>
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
        value={to}
        onValueChange={setChosen}
      />
    </Dialog>
  );
}
