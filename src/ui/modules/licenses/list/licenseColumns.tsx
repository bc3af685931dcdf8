import type { License } from "@/contract/licenses";
import { codeColumn, dateColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { TwoLineCell } from "@/ui/kit/tables/TwoLineCell";
import { businessInitials } from "@/ui/kit/words";
import { expiryColumn, expiryStatusColumn } from "@/ui/records/expiryColumns";
import { actionsColumn } from "@/ui/records/RowActions";

interface LicenseActions {
  onEdit: (license: License) => void;
  onDelete: (license: License) => void;
}

export const licenseColumns = (actions: LicenseActions): TableColumn<License>[] => [
  nameColumn("Client", ({ clientName, clientCode }) => (
    <TwoLineCell initials={businessInitials(clientName)} primary={clientName} secondary={clientCode} />
  )),
  textColumn("License Name", ({ licenseName }) => licenseName, { width: 220 }),
  codeColumn("Registration No", ({ registrationNo }) => registrationNo, { width: 150 }),
  dateColumn("Issued Date", ({ issuedDate }) => issuedDate),
  expiryColumn("Expiry Date"),
  expiryStatusColumn(),
  textColumn("URL", ({ url }) => url, { width: 200 }),
  {
    ...actionsColumn(({ licenseName, clientName }) => `license ${licenseName} of ${clientName}`, actions),
    header: "Actions",
    width: 96,
    numeric: true,
  },
];
