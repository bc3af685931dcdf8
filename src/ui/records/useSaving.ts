import { useState } from "react";
import { useAuthStore } from "@/ui/data/authStore";
import { isRepeatedClick } from "@/ui/kit/doubleClicks";
import { showErrorToast, type Toast, useToastStore } from "@/ui/kit/overlays/toastStore";

export type Message = string | (Omit<Toast, "id" | "tone"> & Partial<Pick<Toast, "tone">>);

export interface SavingOptions<Result> {
  /** Shown in a toast after a successful save. Without it, there is no toast. */
  successMessage?: Message | ((result: Result) => Message | false);
  /** The title of the toast after a failure. The reason is shown below it. */
  errorTitle: string;
  /** The form that shows the server's errors at its fields. */
  form?: { showFieldErrors: (error: unknown) => void; explainError?: (error: unknown) => unknown };
  /** Called after a successful save, for example to close the dialog. */
  close?: (result: Result) => void;
}

/**
 * Returns whether a field has input that would be lost, because the form sees the field as empty: half of a date,
 * the year 85, or text instead of a number. Other fields report this by a custom validity. The browser shows the
 * reason at the field.
 */
export function reportIncompleteInput(): boolean {
  const fields = document.querySelectorAll<HTMLInputElement>("input:invalid:not([aria-hidden=true] *)");
  const incompleteField = [...fields].find(
    ({ type, validity }) =>
      validity.badInput || validity.customError || (type === "date" && validity.rangeUnderflow),
  );
  return incompleteField?.reportValidity() === false;
}

/**
 * Saves a change, and shows in a toast whether it has succeeded. A double click saves only once.
 *
 *     const { save, isSaving } = useSaving(update.mutateAsync, { successMessage: "Contact updated", errorTitle: "Could not …" });
 */
export function useSaving<Result, Input = void>(
  change: (input: Input) => Promise<Result>,
  { successMessage, errorTitle, form, close }: SavingOptions<Result>,
) {
  const [isSaving, setIsSaving] = useState(false);

  async function save(input: Input): Promise<void> {
    if (isSaving || (form && reportIncompleteInput()) || isRepeatedClick()) return;
    setIsSaving(true);
    const { toasts, dismiss } = useToastStore.getState();
    // Removes the toast of an earlier failure, which would seem to be about this attempt.
    for (const { id, title } of toasts) if (form && title === errorTitle) dismiss(id);
    const { userId } = useAuthStore.getState();
    /** Whether another user has signed in since the save started. They must not see its result. */
    const hasUserChanged = () => {
      const currentUserId = useAuthStore.getState().userId;
      return userId !== undefined && currentUserId !== undefined && currentUserId !== userId;
    };
    try {
      const result = await change(input);
      if (hasUserChanged()) return;
      const message = typeof successMessage === "function" ? successMessage(result) : successMessage;
      if (message) {
        const toast = typeof message === "string" ? { title: message } : message;
        useToastStore.getState().push({ tone: "success", ...toast });
      }
      close?.(result);
    } catch (error) {
      if (hasUserChanged()) return;
      showErrorToast(errorTitle, form?.explainError?.(error) ?? error);
      form?.showFieldErrors(error);
    } finally {
      setIsSaving(false);
    }
  }

  return { save, isSaving };
}
