import { CLIENT_IMPORT_LIMIT } from "@/contract/constants/clients";
import { clientImportColumns, mapRow } from "@/rules/clients/clientSpreadsheet";
import { useImportClients } from "@/ui/data/clients";
import { ImportDialog } from "@/ui/records/ImportDialog";

export const ImportClientsDialog = ({ onClose }: { onClose: () => void }) => (
  <ImportDialog
    noun="clients"
    subtitle="Upload an .xlsx or .csv exported from your client list."
    prompt="Choose an Excel (.xlsx) or CSV file with your client list."
    columns={clientImportColumns}
    mapRow={mapRow}
    maxRowsPerRequest={CLIENT_IMPORT_LIMIT}
    importRows={useImportClients().mutateAsync}
    onClose={onClose}
  />
);
