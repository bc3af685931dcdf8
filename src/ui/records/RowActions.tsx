import { type LucideIcon, Pencil, Trash2 } from "lucide-react";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";

interface RowActionsProps {
  /** The record's, so that one button can be told from the next. */
  name: string;
  onEdit?: () => void;
  onDelete?: () => void;
}

/** The buttons at the end of a row. Their column keeps its clicks. */
export const RowActions = ({ name, onEdit, onDelete }: RowActionsProps) => (
  <div className="flex justify-end">
    {onEdit && <RowAction label="Edit" name={name} icon={Pencil} onClick={onEdit} />}
    {onDelete && <RowAction label="Delete" name={name} icon={Trash2} color="danger" onClick={onDelete} />}
  </div>
);

interface RowActionProps {
  label: string;
  name: string;
  icon: LucideIcon;
  color?: "danger";
  onClick: () => void;
}

const RowAction = ({ label, name, icon, color, onClick }: RowActionProps) => (
  <Button variant="ghost" size="icon-sm" title={label} aria-label={`${label} ${name}`} onClick={onClick}>
    <Icon icon={icon} size={14} color={color} />
  </Button>
);
