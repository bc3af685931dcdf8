import type { LucideIcon } from "lucide-react";
import { RoundButton } from "@/ui/kit/RoundButton";
import { useSaving } from "@/ui/records/useSaving";

interface SortButtonProps {
  icon: LucideIcon;
  title: string;
  messageId: string;
  /** Puts the mail elsewhere, or away. */
  sort: (messageId: string) => Promise<unknown>;
  errorTitle: string;
  onSorted: (messageId: string) => void;
}

export function SortButton({ icon, title, messageId, sort, errorTitle, onSorted }: SortButtonProps) {
  const { save, isSaving } = useSaving(sort, { errorTitle, close: () => onSorted(messageId) });
  return (
    <RoundButton
      icon={icon}
      size={34}
      surface="bare"
      title={title}
      aria-label={title}
      disabled={isSaving}
      className="disabled:opacity-50"
      onClick={() => save(messageId)}
    />
  );
}
