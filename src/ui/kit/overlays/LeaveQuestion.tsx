import { flushSync } from "react-dom";
import { ConfirmDialog } from "./ConfirmDialog";
import { useLeaving } from "./leaving";

/** Asks whoever is about to leave what he has typed. */
export function LeaveQuestion() {
  const { leave, typedIn } = useLeaving();
  if (!leave) return null;
  const close = () => useLeaving.setState({ leave: undefined });
  return (
    <ConfirmDialog
      title="Leave without saving?"
      description={`What you typed in ${typedIn} would be lost.`}
      confirmLabel="Leave"
      cancelLabel="Stay"
      tone="danger"
      onClose={close}
      onConfirm={() => {
        // An open question would take the focus back from the first field of where he goes.
        flushSync(close);
        leave();
      }}
    />
  );
}
