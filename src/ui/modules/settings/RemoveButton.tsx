import { X } from "lucide-react";
import { Icon } from "@/ui/kit/Icon";

interface RemoveButtonProps {
  /** The tooltip and accessible name, such as "Remove Audit". */
  title: string;
  onClick: () => void;
}

export const RemoveButton = ({ title, onClick }: RemoveButtonProps) => (
  <button
    type="button"
    title={title}
    aria-label={title}
    className="grid size-7 shrink-0 place-items-center rounded-full text-muted hover:bg-danger-tint hover:text-danger"
    onClick={onClick}
  >
    <Icon icon={X} size={14} />
  </button>
);
