import { SERVICE_IMPORT_LIMIT } from "@/contract/choices/services";
import { mapRow, serviceColumns } from "@/rules/services/serviceSheet";
import { useImportServices } from "@/ui/data/services";
import { ImportDialog } from "@/ui/records/ImportDialog";

export const ImportServicesDialog = ({ onClose }: { onClose: () => void }) => (
  <ImportDialog
    noun="services"
    subtitle="Upload an .xlsx or .csv exported from your service catalog."
    prompt="Choose an Excel (.xlsx) or CSV file with your service catalog."
    columns={serviceColumns}
    mapRow={mapRow}
    limit={SERVICE_IMPORT_LIMIT}
    importRows={useImportServices().mutateAsync}
    refusedFor="duplicate names"
    onClose={onClose}
  />
);
