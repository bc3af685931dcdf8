import { SERVICE_IMPORT_LIMIT } from "@/contract/constants/services";
import { mapRow, serviceImportColumns } from "@/rules/services/serviceSpreadsheet";
import { useImportServices } from "@/ui/data/services";
import { ImportDialog } from "@/ui/records/ImportDialog";

export const ImportServicesDialog = ({ onClose }: { onClose: () => void }) => (
  <ImportDialog
    noun="services"
    subtitle="Upload an .xlsx or .csv exported from your service catalog."
    prompt="Choose an Excel (.xlsx) or CSV file with your service catalog."
    columns={serviceImportColumns}
    mapRow={mapRow}
    maxRowsPerRequest={SERVICE_IMPORT_LIMIT}
    importRows={useImportServices().mutateAsync}
    failureReason="duplicate names"
    onClose={onClose}
  />
);
