import { useState } from "react";

/** Opens a dialog that adds something. "Cancel" leaves what was typed for the next opening; closing drops it. */
export function useEntryDialog() {
  const [dialog, setDialog] = useState<{ isOpen: boolean }>();
  return {
    open: () => setDialog({ isOpen: true }),
    /** Nothing while there is neither a dialog nor anything typed. */
    dialog: dialog && {
      ...dialog,
      onCancel: () => setDialog({ isOpen: false }),
      onClose: () => setDialog(undefined),
    },
  };
}

export type EntryDialogProps = NonNullable<ReturnType<typeof useEntryDialog>["dialog"]>;
