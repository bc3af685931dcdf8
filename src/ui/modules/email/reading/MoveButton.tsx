import type { LucideIcon } from "lucide-react";
import { RoundButton } from "@/ui/kit/RoundButton";
import { useSaving } from "@/ui/records/useSaving";

interface MoveButtonProps {
  icon: LucideIcon;
  title: string;
  messageId: string;
  /** Moves the message to another folder, or deletes it. */
  move: (messageId: string) => Promise<unknown>;
  errorTitle: string;
  onMoved: (messageId: string) => void;
}

export function MoveButton({ icon, title, messageId, move, errorTitle, onMoved }: MoveButtonProps) {
  const { save, isSaving } = useSaving(move, { errorTitle, close: () => onMoved(messageId) });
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
