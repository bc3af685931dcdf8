import { IMPORT_LIMIT } from "@/contract/choices/clients";
import { headerOf, mapRow } from "@/rules/clients/clientSheet";
import { useImportClients } from "@/ui/data/clients";
import { ImportDialog } from "@/ui/records/ImportDialog";

export const ImportClientsDialog = ({ onClose }: { onClose: () => void }) => (
  <ImportDialog
    noun="clients"
    subtitle="Upload an .xlsx or .csv exported from your client list."
    prompt="Choose an Excel (.xlsx) or CSV file with your client list."
    columns="Expected columns: Client ID, Business Name, Legal Name, Business Entity, and more."
    mapRow={mapRow}
    headerOf={headerOf}
    limit={IMPORT_LIMIT}
    importRows={useImportClients().mutateAsync}
    onClose={onClose}
  />
);
