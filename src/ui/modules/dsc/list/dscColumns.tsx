import type { Dsc } from "@/contract/dsc";
import { codeColumn, dateColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { TwoLineCell } from "@/ui/kit/tables/TwoLineCell";
import { businessInitials } from "@/ui/kit/text";
import { DscTypeBadge } from "@/ui/modules/dsc/DscTypeBadge";
import { expiryColumn, expiryStatusColumn } from "@/ui/records/expiryColumns";
import { DscActionsCell } from "./DscActionsCell";

type EditHandler = (dsc: Dsc) => void;

const actionsColumn = (onEdit: EditHandler): TableColumn<Dsc> => ({
  header: "Actions",
  width: 114,
  numeric: true,
  blocksRowClick: true,
  cell: (dsc) => <DscActionsCell row={dsc} onEdit={onEdit} />,
});

export const dscRegisterColumns = (onEdit: EditHandler): TableColumn<Dsc>[] => [
  nameColumn("Holder", ({ holderName, displayId }) => (
    <TwoLineCell
      initials={businessInitials(holderName)}
      primary={holderName}
      secondary={displayId}
      avatarShape="circle"
    />
  )),
  textColumn("Client", ({ clientName }) => clientName, { width: 250 }),
  { header: "DSC type", width: 156, cell: ({ dscType }) => <DscTypeBadge type={dscType} /> },
  dateColumn("Issued", ({ issuedDate }) => issuedDate),
  expiryColumn("Expiry"),
  expiryStatusColumn(),
  actionsColumn(onEdit),
];

export const clientDscColumns = (onEdit: EditHandler): TableColumn<Dsc>[] => [
  codeColumn("ID", ({ displayId }) => displayId, { width: 120 }),
  nameColumn("Name", ({ holderName }) => holderName, { width: 200, pinned: false }),
  dateColumn("Issued Date", ({ issuedDate }) => issuedDate),
  expiryColumn("Expiry Date"),
  textColumn("Class", ({ dscClass }) => dscClass, { width: 90, grows: false }),
  expiryStatusColumn(),
  actionsColumn(onEdit),
];
