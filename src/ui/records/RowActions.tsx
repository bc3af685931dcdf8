import { Pencil, Trash2 } from "lucide-react";
import { IconButton } from "@/ui/kit/IconButton";
import type { TableColumn } from "@/ui/kit/tables/DataTable";

interface RowActions<T> {
  onEdit?: (record: T) => void;
  onDelete?: (record: T) => void;
}

/** The edit and delete buttons of each row. Screen readers get the record's name with each button. */
export const actionsColumn = <T,>(
  getName: (record: T) => string,
  { onEdit, onDelete }: RowActions<T>,
): TableColumn<T> => ({
  header: "",
  width: onEdit && onDelete ? 80 : 54,
  blocksRowClick: true,
  cell: (record) => (
    <div className="flex justify-end">
      {onEdit && (
        <IconButton
          icon={Pencil}
          title="Edit"
          aria-label={`Edit ${getName(record)}`}
          onClick={() => onEdit(record)}
        />
      )}
      {onDelete && (
        <IconButton
          icon={Trash2}
          title="Delete"
          aria-label={`Delete ${getName(record)}`}
          color="danger"
          onClick={() => onDelete(record)}
        />
      )}
    </div>
  ),
});
