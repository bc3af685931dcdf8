import { Button } from "@/ui/kit/Button";
import { Dialog, type DialogProps } from "@/ui/kit/overlays/Dialog";

interface StepDialogProps extends Omit<DialogProps, "footer"> {
  /** Usually names the next step, such as "Select Channel →". */
  confirmLabel: string;
  canConfirm?: boolean;
  onConfirm: () => void;
}

/** A dialog for one step of an agent. Its changes only take effect when the user confirms them. */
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
