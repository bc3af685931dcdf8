import { flushSync } from "react-dom";
import { ConfirmDialog } from "./ConfirmDialog";
import { usePendingLeave } from "./confirmLeave";

/** Asks the user before unsaved input is lost. `usePendingLeave` opens this dialog. */
export function ConfirmLeaveDialog() {
  const { leave, inputLocation } = usePendingLeave();
  if (!leave) return null;
  const close = () => usePendingLeave.setState({ leave: undefined });
  return (
    <ConfirmDialog
      title="Leave without saving?"
      description={`What you typed in ${inputLocation} would be lost.`}
      confirmLabel="Leave"
      cancelLabel="Stay"
      tone="danger"
      onClose={close}
      onConfirm={() => {
        // Closes this dialog first. Otherwise it would take the focus from the first field of the next screen.
        flushSync(close);
        leave();
      }}
    />
  );
}
