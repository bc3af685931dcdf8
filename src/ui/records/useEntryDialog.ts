import { use, useState } from "react";
import { OpenRecordContext } from "./OpenRecord";

/**
 * Opens a dialog for adding something. "Cancel" keeps the typed text for the next time, closing the dialog
 * discards it.
 */
export function useEntryDialog() {
  const [dialog, setDialog] = useState<{ isOpen: boolean }>();
  // A closed dialog with unsaved text would keep a deleted record on the screen.
  const { unavailableReason } = use(OpenRecordContext);
  const isKept = dialog?.isOpen || !unavailableReason;
  return {
    open: () => setDialog({ isOpen: true }),
    /** The props of the dialog component. Undefined or false if there is no dialog to render. */
    dialog: dialog &&
      isKept && {
        ...dialog,
        onCancel: () => setDialog({ isOpen: false }),
        onClose: () => setDialog(undefined),
      },
  };
}

export type EntryDialogProps = Exclude<ReturnType<typeof useEntryDialog>["dialog"], undefined | false>;
