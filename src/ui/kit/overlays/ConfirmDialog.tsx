import { CircleQuestionMark, TriangleAlert } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { Button } from "@/ui/kit/Button";
import { AlertModal } from "./AlertModal";
import { tellFailure } from "./toastStore";

interface ConfirmDialogProps {
  onClose: () => void;
  title: string;
  description: string;
  confirmLabel?: string;
  cancelLabel?: string;
  tone?: "default" | "danger";
  /** Reports its own failures, unless `failed` says what they are called: then the question stays. */
  onConfirm: () => unknown;
  failed?: string;
}

export function ConfirmDialog({
  onClose,
  title,
  description,
  confirmLabel = "Confirm",
  cancelLabel = "Cancel",
  tone = "default",
  onConfirm,
  failed,
}: ConfirmDialogProps) {
  const [busy, setBusy] = useState(false);
  const panel = useRef<HTMLDivElement>(null);
  const confirmButton = useRef<HTMLButtonElement>(null);

  // A disabled button can't hold the focus. It waits at the panel and comes back after a failure.
  useEffect(() => {
    if (!busy) return;
    const button = confirmButton.current;
    panel.current?.focus();
    return () => button?.focus();
  }, [busy]);

  async function confirm() {
    setBusy(true);
    try {
      await onConfirm();
      onClose();
    } catch (error) {
      if (failed === undefined) throw error;
      tellFailure(failed, error);
    } finally {
      setBusy(false);
    }
  }

  return (
    <AlertModal
      ref={panel}
      icon={tone === "danger" ? TriangleAlert : CircleQuestionMark}
      hue={tone === "danger" ? "red" : "blue"}
      title={title}
      description={description}
      onClose={() => busy || onClose()}
    >
      <footer className="mt-6 flex w-full gap-2 *:flex-1">
        <Button size="lg" disabled={busy} onClick={onClose}>
          {cancelLabel}
        </Button>
        <Button
          ref={confirmButton}
          size="lg"
          variant={tone === "danger" ? "danger" : "primary"}
          disabled={busy}
          onClick={confirm}
        >
          {busy ? "Working…" : confirmLabel}
        </Button>
      </footer>
    </AlertModal>
  );
}
