import type { LucideIcon } from "lucide-react";
import { type ReactNode, useId, useLayoutEffect, useMemo } from "react";
import { Button } from "@/ui/kit/Button";
import { ReadOnlyContext } from "@/ui/kit/fields/field";
import { Icon } from "@/ui/kit/Icon";
import { Dialog, type DialogProps } from "@/ui/kit/overlays/Dialog";
import { OpenRecordContext, UnavailableRecordNote, useNestedForms } from "./OpenRecord";

interface EditDialogProps extends Omit<DialogProps, "footer" | "hasUnsavedInput"> {
  /** False while the dialog is closed, but `useEntryDialog` keeps its text for the next opening. */
  isOpen?: boolean;
  form: { isChanged: boolean; resetUntouchedFields?: () => void };
  /** Without this function, the dialog is read-only. */
  onSave?: () => void;
  isSaving: boolean;
  canSave?: boolean;
  saveLabel?: string;
  saveIcon?: LucideIcon;
  savingLabel?: string;
  /** Called by the "Cancel" button instead of `onClose`, for example to keep the typed text. */
  onCancel?: () => void;
  /** Shown at the left of the footer, such as a button to delete the record or to go a step back. */
  footerStart?: ReactNode;
  /** Shown beside the buttons, for example what is still missing. */
  footerNote?: string;
  /** Shown beside the buttons: why the record couldn't be saved. */
  footerError?: string;
}

/** A dialog with a form for one record. It stays open while the record is being saved. */
export function EditDialog({
  form,
  onSave,
  isSaving,
  canSave = true,
  saveLabel = "Save",
  saveIcon,
  savingLabel = "Saving…",
  onClose,
  onCancel = onClose,
  isOpen = true,
  footerStart,
  footerNote,
  footerError,
  width = 720,
  children,
  ...dialog
}: EditDialogProps) {
  const formId = useId();
  // Forms inside this dialog, such as the one for a new bank account, may have unsaved text too.
  const { hasUnsavedText, keepOpen, unavailableReason } = useNestedForms();
  const contextValue = useMemo(() => ({ keepOpen, unavailableReason }), [keepOpen, unavailableReason]);
  // The user has typed something, so the form was editable when it was opened.
  const hasLostEditRight = !onSave && form.isChanged;
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs each time that the dialog opens
  useLayoutEffect(() => {
    if (isOpen) form.resetUntouchedFields?.();
  }, [isOpen]);
  if (!isOpen) return null;
  return (
    <Dialog
      {...dialog}
      onClose={onClose}
      isSaving={isSaving}
      hasUnsavedInput={form.isChanged || hasUnsavedText}
      width={width}
      footer={
        <>
          {footerStart && <div className="mr-auto flex gap-2">{footerStart}</div>}
          {(unavailableReason || hasLostEditRight) && (
            <UnavailableRecordNote reason={unavailableReason ?? "You can't change this any more."} />
          )}
          {footerError && (
            <p role="alert" className="max-w-105 self-center text-danger text-small">
              {footerError}
            </p>
          )}
          {footerNote && <span className="self-center text-small text-subtle">{footerNote}</span>}
          <Button size="sm" disabled={isSaving} onClick={onCancel}>
            {onSave ? "Cancel" : "Close"}
          </Button>
          {onSave && (
            <Button
              // Each step of a longer form gets a new button element, so that a double click doesn't trigger the
              // next step too.
              key={`${dialog.subtitle} ${saveLabel}`}
              size="sm"
              variant="primary"
              type="submit"
              form={formId}
              disabled={isSaving || !canSave || !!unavailableReason}
            >
              {saveIcon && <Icon icon={saveIcon} size={13} />}
              {isSaving ? savingLabel : saveLabel}
            </Button>
          )}
        </>
      }
    >
      <form
        id={formId}
        className={dialog.hasPanes ? "flex min-h-0 flex-1" : undefined}
        noValidate
        onSubmit={(event) => {
          event.preventDefault();
          onSave?.();
        }}
      >
        <OpenRecordContext value={contextValue}>
          <ReadOnlyContext value={!onSave && !hasLostEditRight}>{children}</ReadOnlyContext>
        </OpenRecordContext>
      </form>
    </Dialog>
  );
}
