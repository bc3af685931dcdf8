import { Eye, Pencil, Trash2 } from "lucide-react";
import type { Dsc } from "@/contract/dsc";
import { IconButton } from "@/ui/kit/IconButton";
import { codeColumn, dateColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { TwoLineCell } from "@/ui/kit/tables/TwoLineCell";
import { businessInitials } from "@/ui/kit/words";
import { DscTypeBadge } from "@/ui/modules/dsc/DscTypeBadge";
import { expiryColumn, expiryStatusColumn } from "@/ui/records/expiryColumns";
import type { DscActions } from "./useDscActions";

const actionsColumn = ({ reveal, edit, remove }: DscActions): TableColumn<Dsc> => ({
  header: "Actions",
  width: 114,
  numeric: true,
  keepsClicks: true,
  cell: (dsc) => (
    <div className="flex justify-end">
      <IconButton
        icon={Eye}
        title="Reveal password"
        aria-label={`Reveal password of ${dsc.holderName}`}
        onClick={() => reveal(dsc)}
      />
      <IconButton
        icon={Pencil}
        title="Edit DSC"
        aria-label={`Edit DSC of ${dsc.holderName}`}
        onClick={() => edit(dsc)}
      />
      <IconButton
        icon={Trash2}
        title="Delete DSC"
        aria-label={`Delete DSC of ${dsc.holderName}`}
        color="danger"
        onClick={() => remove(dsc)}
      />
    </div>
  ),
});

/** The firm's. */
export const registerColumns = (actions: DscActions): TableColumn<Dsc>[] => [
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
  actionsColumn(actions),
];

/** One client's. */
export const clientColumns = (actions: DscActions): TableColumn<Dsc>[] => [
  codeColumn("ID", ({ displayId }) => displayId, { width: 120 }),
  nameColumn("Name", ({ holderName }) => holderName, { width: 200, pinned: false }),
  dateColumn("Issued Date", ({ issuedDate }) => issuedDate),
  expiryColumn("Expiry Date"),
  textColumn("Class", ({ dscClass }) => dscClass, { width: 90, grows: false }),
  expiryStatusColumn(),
  actionsColumn(actions),
];
