import { useState } from "react";
import { useAuthStore } from "@/ui/data/authStore";
import { isSecondPress } from "@/ui/kit/doubleClicks";
import { type Toast, tellFailure, useToastStore } from "@/ui/kit/overlays/toastStore";

export type Message = string | (Omit<Toast, "id" | "tone"> & Partial<Pick<Toast, "tone">>);

export interface SavingOptions<Result> {
  /** What the user reads when it is done. Without it he sees that by itself. */
  done?: Message | ((result: Result) => Message | false);
  /** The title above the reason when it fails. */
  failed: string;
  /** Marks the fields that are refused, and keeps what was typed. */
  form?: { refuse: (error: unknown) => void; explain?: (error: unknown) => unknown };
  close?: (result: Result) => void;
}

/**
 * Whether a date is only begun, or of the year 85, or a number no number. To a form such a field is as good as empty,
 * and would be saved so. Other fields say by a custom validity what would be lost. The browser shows it at the field.
 */
export function isHalfTyped(): boolean {
  const fields = document.querySelectorAll<HTMLInputElement>("input:invalid:not([aria-hidden=true] *)");
  const half = [...fields].find(
    ({ type, validity }) =>
      validity.badInput || validity.customError || (type === "date" && validity.rangeUnderflow),
  );
  return half?.reportValidity() === false;
}

/**
 * Makes a change, says so and closes, or says why not. A double click makes it once.
 *
 *     const { save, isSaving } = useSaving(update.mutateAsync, { done: "Contact updated", failed: "Could not …" });
 */
export function useSaving<Result, Input = void>(
  change: (input: Input) => Promise<Result>,
  { done, failed, form, close }: SavingOptions<Result>,
) {
  const [isSaving, setIsSaving] = useState(false);

  async function save(input: Input): Promise<void> {
    if (isSaving || (form && isHalfTyped()) || isSecondPress()) return;
    setIsSaving(true);
    const { toasts, dismiss } = useToastStore.getState();
    // Once the corrected form is saved, its last failure would be taken for this one's.
    for (const { id, title } of toasts) if (form && title === failed) dismiss(id);
    const { userId } = useAuthStore.getState();
    /** Signed out meanwhile, and somebody else is here: it is nothing to him. */
    const isForAnother = () => {
      const now = useAuthStore.getState().userId;
      return userId !== undefined && now !== undefined && now !== userId;
    };
    try {
      const result = await change(input);
      if (isForAnother()) return;
      const message = typeof done === "function" ? done(result) : done;
      if (message) {
        const toast = typeof message === "string" ? { title: message } : message;
        useToastStore.getState().push({ tone: "success", ...toast });
      }
      close?.(result);
    } catch (error) {
      if (isForAnother()) return;
      tellFailure(failed, form?.explain?.(error) ?? error);
      form?.refuse(error);
    } finally {
      setIsSaving(false);
    }
  }

  return { save, isSaving };
}
