import { type LucideIcon, Pencil, Trash2 } from "lucide-react";
import { Button } from "@/ui/kit/Button";
import type { TableColumn } from "@/ui/kit/DataTable";
import { Icon } from "@/ui/kit/Icon";

interface RowActions<T> {
  onEdit?: (record: T) => void;
  onDelete?: (record: T) => void;
}

/** The buttons at the end of each row. The record's name tells one button from the next. */
export const actionsColumn = <T,>(
  nameOf: (record: T) => string,
  { onEdit, onDelete }: RowActions<T>,
): TableColumn<T> => ({
  header: "",
  width: onEdit && onDelete ? 80 : 54,
  keepsClicks: true,
  cell: (record) => (
    <div className="flex justify-end">
      {onEdit && (
        <RowAction label="Edit" name={nameOf(record)} icon={Pencil} onClick={() => onEdit(record)} />
      )}
      {onDelete && (
        <RowAction
          label="Delete"
          name={nameOf(record)}
          icon={Trash2}
          color="danger"
          onClick={() => onDelete(record)}
        />
      )}
    </div>
  ),
});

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
