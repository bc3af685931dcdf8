import type { License } from "@/contract/licenses";
import { codeColumn, dateColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { TwoLineCell } from "@/ui/kit/tables/TwoLineCell";
import { businessInitials } from "@/ui/kit/text";
import { expiryColumn, expiryStatusColumn } from "@/ui/records/expiryColumns";
import { LicenseActionsCell } from "./LicenseActionsCell";

export const licenseColumns = (onEdit: (license: License) => void): TableColumn<License>[] => [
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
    header: "Actions",
    width: 96,
    numeric: true,
    blocksRowClick: true,
    cell: (license) => <LicenseActionsCell row={license} onEdit={onEdit} />,
  },
];
