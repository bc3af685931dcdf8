import { CircleQuestionMark, TriangleAlert } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { Button } from "@/ui/kit/Button";
import { AlertModal } from "./AlertModal";
import { showErrorToast } from "./toastStore";

interface ConfirmDialogProps {
  onClose: () => void;
  title: string;
  description: string;
  confirmLabel?: string;
  cancelLabel?: string;
  tone?: "default" | "danger";
  /**
   * If `onConfirm` fails, the dialog stays open and shows `errorTitle` with the error's message in a toast. Without
   * `errorTitle`, `onConfirm` must handle its errors itself.
   */
  onConfirm: () => unknown;
  errorTitle?: string;
}

export function ConfirmDialog({
  onClose,
  title,
  description,
  confirmLabel = "Confirm",
  cancelLabel = "Cancel",
  tone = "default",
  onConfirm,
  errorTitle,
}: ConfirmDialogProps) {
  const [isRunning, setIsRunning] = useState(false);
  const panel = useRef<HTMLDivElement>(null);
  const confirmButton = useRef<HTMLButtonElement>(null);

  // A disabled button loses the focus. The panel gets it while `onConfirm` runs. If that fails, the button gets it
  // back.
  useEffect(() => {
    if (!isRunning) return;
    const button = confirmButton.current;
    panel.current?.focus();
    return () => button?.focus();
  }, [isRunning]);

  async function confirm() {
    setIsRunning(true);
    try {
      await onConfirm();
      onClose();
    } catch (error) {
      if (errorTitle === undefined) throw error;
      showErrorToast(errorTitle, error);
    } finally {
      setIsRunning(false);
    }
  }

  return (
    <AlertModal
      ref={panel}
      icon={tone === "danger" ? TriangleAlert : CircleQuestionMark}
      hue={tone === "danger" ? "red" : "blue"}
      title={title}
      description={description}
      onClose={() => isRunning || onClose()}
    >
      <footer className="mt-6 flex w-full gap-2 *:flex-1">
        <Button size="lg" disabled={isRunning} onClick={onClose}>
          {cancelLabel}
        </Button>
        <Button
          ref={confirmButton}
          size="lg"
          variant={tone === "danger" ? "danger" : "primary"}
          disabled={isRunning}
          onClick={confirm}
        >
          {isRunning ? "Working…" : confirmLabel}
        </Button>
      </footer>
    </AlertModal>
  );
}
