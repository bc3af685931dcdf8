import { Check } from "lucide-react";
import { type ReactNode, use } from "react";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { OpenRecordContext, UnavailableRecordNote } from "./OpenRecord";

interface SaveFooterProps {
  onSave: () => void;
  isSaving: boolean;
  canSave?: boolean;
  saveLabel?: string;
  /** Discards unsaved text without asking. */
  onCancel: () => void;
  /** Shown on the right, such as the totals of an invoice. */
  children?: ReactNode;
}

/** The buttons below a page that consists of one form. */
export function SaveFooter({
  onSave,
  isSaving,
  canSave = true,
  saveLabel = "Save",
  onCancel,
  children,
}: SaveFooterProps) {
  const { unavailableReason } = use(OpenRecordContext);
  return (
    <footer className="flex shrink-0 items-center gap-2 border-faint border-t bg-card px-5 py-3 narrow:px-4 short:py-2">
      <Button onClick={onCancel}>Cancel</Button>
      <Button variant="primary" disabled={isSaving || !canSave || !!unavailableReason} onClick={onSave}>
        <Icon icon={Check} size={14} />
        {isSaving ? "Saving…" : saveLabel}
      </Button>
      {unavailableReason && <UnavailableRecordNote reason={unavailableReason} />}
      {children && <div className="ml-auto flex min-w-0 items-center gap-6 self-stretch">{children}</div>}
    </footer>
  );
}
