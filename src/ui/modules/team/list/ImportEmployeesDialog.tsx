import { STAFF_IMPORT_LIMIT } from "@/contract/constants/team";
import { mapRow, staffImportColumns } from "@/rules/team/staffSpreadsheet";
import { useShifts } from "@/ui/data/settings";
import { useImportStaff } from "@/ui/data/team";
import { ImportDialog } from "@/ui/records/ImportDialog";

export function ImportEmployeesDialog({ onClose }: { onClose: () => void }) {
  const shifts = useShifts();
  return (
    <ImportDialog
      noun="employees"
      subtitle="Upload an .xlsx or .csv with your staff list."
      prompt="Choose an Excel (.xlsx) or CSV file with your staff list."
      columns={staffImportColumns}
      mapRow={(row, rowNumber) => mapRow(row, rowNumber, shifts)}
      maxRowsPerRequest={STAFF_IMPORT_LIMIT}
      importRows={useImportStaff().mutateAsync}
      onClose={onClose}
    />
  );
}
