import type { ClientRecord } from "@/ui/data/clients";
import type { TableColumn } from "@/ui/kit/DataTable";
import { formatDateOnly } from "@/ui/kit/dates";
import { TwoLineCell } from "@/ui/kit/TwoLineCell";
import { businessInitials } from "@/ui/kit/words";
import { ClientStatusBadge } from "@/ui/modules/clients/StatusBadges";
import { RowActions } from "@/ui/records/RowActions";

const NOTHING = <span className="text-ghost">—</span>;

interface ClientActions {
  onEdit: (client: ClientRecord) => void;
  onDelete: (client: ClientRecord) => void;
}

export const clientColumns = ({ onEdit, onDelete }: ClientActions): TableColumn<ClientRecord>[] => [
  {
    id: "businessName",
    header: "Business Name",
    cell: ({ record }) => (
      <TwoLineCell
        initials={businessInitials(record.businessName)}
        primary={record.businessName}
        secondary={record.clientCode}
        avatarShape="circle"
      />
    ),
  },
  { accessorKey: "businessEntity", header: "Entity Type" },
  // The firm doesn't sort its clients into categories yet.
  { id: "category", header: "Category", size: 94, cell: () => NOTHING },
  { id: "city", header: "City", size: 120, cell: ({ record }) => record.city || NOTHING },
  {
    id: "gstin",
    header: "GSTIN",
    size: 166,
    cell: ({ record }) =>
      record.gstin ? (
        <span className="font-mono text-small tracking-[-0.02em]">{record.gstin}</span>
      ) : (
        NOTHING
      ),
  },
  {
    id: "status",
    header: "Status",
    size: 110,
    cell: ({ record }) => <ClientStatusBadge status={record.status} />,
  },
  {
    id: "created",
    header: "Created",
    size: 130,
    cell: ({ record }) => (
      <span className="font-mono text-small tracking-[-0.02em]">{formatDateOnly(record.creationDate)}</span>
    ),
  },
  {
    id: "actions",
    header: "",
    size: 92,
    keepsClicks: true,
    cell: ({ record }) => (
      <RowActions
        name={record.businessName}
        onEdit={() => onEdit(record)}
        onDelete={() => onDelete(record)}
      />
    ),
  },
];
