import { Pencil, Trash2 } from "lucide-react";
import { IconButton } from "@/ui/kit/IconButton";
import type { TableColumn } from "@/ui/kit/tables/DataTable";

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
        <IconButton
          icon={Pencil}
          title="Edit"
          aria-label={`Edit ${nameOf(record)}`}
          onClick={() => onEdit(record)}
        />
      )}
      {onDelete && (
        <IconButton
          icon={Trash2}
          title="Delete"
          aria-label={`Delete ${nameOf(record)}`}
          color="danger"
          onClick={() => onDelete(record)}
        />
      )}
    </div>
  ),
});
