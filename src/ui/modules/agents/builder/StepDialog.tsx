import { Button } from "@/ui/kit/Button";
import { Dialog, type DialogProps } from "@/ui/kit/overlays/Dialog";

interface StepDialogProps extends Omit<DialogProps, "footer"> {
  /** Where the user goes from here: "Select Channel →". */
  confirmLabel: string;
  canConfirm?: boolean;
  onConfirm: () => void;
}

/** Sets one step of an agent. Until it is confirmed, the agent stays as it was. */
export const StepDialog = ({ confirmLabel, canConfirm = true, onConfirm, ...dialog }: StepDialogProps) => (
  <Dialog
    {...dialog}
    footer={
      <>
        <Button size="sm" onClick={dialog.onClose}>
          Cancel
        </Button>
        <Button size="sm" variant="primary" disabled={!canConfirm} onClick={onConfirm}>
          {confirmLabel}
        </Button>
      </>
    }
  />
);
