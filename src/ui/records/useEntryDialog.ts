import { use, useState } from "react";
import { OpenRecordContext } from "./OpenRecord";

/** Opens a dialog that adds something. "Cancel" leaves what was typed for the next opening; closing drops it. */
export function useEntryDialog() {
  const [dialog, setDialog] = useState<{ isOpen: boolean }>();
  // What was put aside would keep a deleted record on the screen.
  const { gone } = use(OpenRecordContext);
  const isKept = dialog?.isOpen || !gone;
  return {
    open: () => setDialog({ isOpen: true }),
    /** Nothing while there is neither a dialog nor anything typed. */
    dialog: dialog &&
      isKept && {
        ...dialog,
        onCancel: () => setDialog({ isOpen: false }),
        onClose: () => setDialog(undefined),
      },
  };
}

export type EntryDialogProps = Exclude<ReturnType<typeof useEntryDialog>["dialog"], undefined | false>;
