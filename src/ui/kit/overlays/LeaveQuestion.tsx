import { ConfirmDialog } from "./ConfirmDialog";
import { useLeaving } from "./leaving";

/** Asks whoever is about to leave an open dialog for another screen. */
export function LeaveQuestion() {
  const leave = useLeaving((store) => store.leave);
  if (!leave) return null;
  return (
    <ConfirmDialog
      title="Leave without saving?"
      description="What you typed in the open dialog would be lost."
      confirmLabel="Leave"
      cancelLabel="Stay"
      tone="danger"
      onClose={() => useLeaving.setState({ leave: undefined })}
      onConfirm={leave}
    />
  );
}
