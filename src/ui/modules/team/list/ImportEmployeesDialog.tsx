import { STAFF_IMPORT_LIMIT } from "@/contract/choices/team";
import { headerOf, mapRow } from "@/rules/team/staffSheet";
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
      columns="Required columns: First Name, Email ID. Optional: Last Name, Mobile Number, Designation, Role, Department, Shift, Joining Date (yyyy-mm-dd or dd/mm/yyyy)."
      mapRow={(row, rowNumber) => mapRow(row, rowNumber, shifts)}
      headerOf={headerOf}
      limit={STAFF_IMPORT_LIMIT}
      importRows={useImportStaff().mutateAsync}
      onClose={onClose}
    />
  );
}
