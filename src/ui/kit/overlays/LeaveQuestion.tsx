import { ConfirmDialog } from "./ConfirmDialog";
import { useLeaving } from "./leaving";

/** Asks whoever is about to leave what he has typed. */
export function LeaveQuestion() {
  const { leave, typedIn } = useLeaving();
  if (!leave) return null;
  return (
    <ConfirmDialog
      title="Leave without saving?"
      description={`What you typed in ${typedIn} would be lost.`}
      confirmLabel="Leave"
      cancelLabel="Stay"
      tone="danger"
      onClose={() => useLeaving.setState({ leave: undefined })}
      onConfirm={leave}
    />
  );
}
