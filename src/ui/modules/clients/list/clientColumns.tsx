import type { ClientRecord } from "@/ui/data/clients";
import { codeColumn, dateColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { TwoLineCell } from "@/ui/kit/tables/TwoLineCell";
import { businessInitials } from "@/ui/kit/text";
import { ClientStatusBadge } from "@/ui/modules/clients/StatusBadges";
import { actionsColumn } from "@/ui/records/RowActions";

interface ClientActions {
  onEdit: (client: ClientRecord) => void;
  onDelete: (client: ClientRecord) => void;
}

export const clientColumns = (actions: ClientActions): TableColumn<ClientRecord>[] => [
  nameColumn("Business Name", ({ businessName, clientCode }) => (
    <TwoLineCell
      initials={businessInitials(businessName)}
      primary={businessName}
      secondary={clientCode}
      avatarShape="circle"
    />
  )),
  textColumn("Entity Type", ({ businessEntity }) => businessEntity, { width: 174 }),
  // Always empty, because clients have no categories yet.
  textColumn("Category", () => undefined, { width: 84, grows: false }),
  textColumn("City", ({ city }) => city, { width: 100, grows: false }),
  codeColumn("GSTIN", ({ gstin }) => gstin, { width: 136 }),
  { header: "Status", width: 96, cell: ({ status }) => <ClientStatusBadge status={status} /> },
  dateColumn("Created", ({ creationDate }) => creationDate),
  actionsColumn(({ businessName }) => businessName, actions),
];
