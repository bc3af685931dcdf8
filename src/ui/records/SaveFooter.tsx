import { Check } from "lucide-react";
import { type ReactNode, use } from "react";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { GoneNote, OpenRecordContext } from "./OpenRecord";

interface SaveFooterProps {
  onSave: () => void;
  isSaving: boolean;
  canSave?: boolean;
  saveLabel?: string;
  onCancel: () => void;
  /** At the right: the sums of an invoice. */
  children?: ReactNode;
}

/** Ends a screen that is one form. */
export function SaveFooter({
  onSave,
  isSaving,
  canSave = true,
  saveLabel = "Save",
  onCancel,
  children,
}: SaveFooterProps) {
  const { gone } = use(OpenRecordContext);
  return (
    <footer className="flex shrink-0 items-center gap-2 border-faint border-t bg-card px-5 py-3 narrow:px-4 short:py-2">
      <Button onClick={onCancel}>Cancel</Button>
      <Button variant="primary" disabled={isSaving || !canSave || !!gone} onClick={onSave}>
        <Icon icon={Check} size={14} />
        {isSaving ? "Saving…" : saveLabel}
      </Button>
      {gone && <GoneNote reason={gone} />}
      {children && <div className="ml-auto flex min-w-0 items-center gap-6 self-stretch">{children}</div>}
    </footer>
  );
}
