import type { LucideIcon } from "lucide-react";
import { type ReactNode, useId, useLayoutEffect, useMemo } from "react";
import { Button } from "@/ui/kit/Button";
import { ReadingContext } from "@/ui/kit/fields/field";
import { Icon } from "@/ui/kit/Icon";
import { Dialog, type DialogProps } from "@/ui/kit/overlays/Dialog";
import { GoneNote, OpenRecordContext, useHolding } from "./OpenRecord";

interface EditDialogProps extends Omit<DialogProps, "footer" | "holdsInput"> {
  /** False while `useEntryDialog` keeps what was typed for the next opening. */
  isOpen?: boolean;
  form: { isChanged: boolean; renew?: () => void };
  /** Without it the record can only be read. */
  onSave?: () => void;
  isSaving: boolean;
  canSave?: boolean;
  saveLabel?: string;
  saveIcon?: LucideIcon;
  savingLabel?: string;
  /** Where "Cancel" does something else than to close: it may keep what was typed. */
  onCancel?: () => void;
  /** At the left of the footer: to delete the record, to go a step back. */
  footerStart?: ReactNode;
  /** Beside the buttons: what is still missing. */
  footerNote?: string;
  /** In its place: why it couldn't be saved. */
  footerError?: string;
}

/** A form over one record. It stays while it saves. */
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
  // A form inside, such as that of a new bank account, holds text of its own.
  const { isHeld, hold, gone } = useHolding();
  const surroundings = useMemo(() => ({ hold, gone }), [hold, gone]);
  // Nobody types where he may only read: he could save it when he began.
  const isLost = !onSave && form.isChanged;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each time that it opens
  useLayoutEffect(() => {
    if (isOpen) form.renew?.();
  }, [isOpen]);
  if (!isOpen) return null;
  return (
    <Dialog
      {...dialog}
      onClose={onClose}
      isSaving={isSaving}
      holdsInput={form.isChanged || isHeld}
      width={width}
      footer={
        <>
          {footerStart && <div className="mr-auto flex gap-2">{footerStart}</div>}
          {(gone || isLost) && <GoneNote reason={gone ?? "You may only read this now."} />}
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
              // Each step of a longer form has a button of its own: nobody means the next one by a double click.
              key={`${dialog.subtitle} ${saveLabel}`}
              size="sm"
              variant="primary"
              type="submit"
              form={formId}
              disabled={isSaving || !canSave || !!gone}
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
        <OpenRecordContext value={surroundings}>
          <ReadingContext value={!onSave && !isLost}>{children}</ReadingContext>
        </OpenRecordContext>
      </form>
    </Dialog>
  );
}
