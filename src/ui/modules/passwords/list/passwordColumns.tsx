import type { ClientPassword } from "@/contract/clientPasswords";
import { codeColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { TwoLineCell } from "@/ui/kit/tables/TwoLineCell";
import { businessInitials } from "@/ui/kit/text";
import { LinkStatusBadge } from "@/ui/modules/passwords/LinkStatusBadge";
import { PasswordActionsCell } from "./PasswordActionsCell";

type Column = TableColumn<ClientPassword>;
type Edit = (password: ClientPassword) => void;

const link = textColumn<ClientPassword>("Link", (password) => password.link, { width: 240 });
const username = codeColumn<ClientPassword>("Username", (password) => password.username, { width: 190 });
const linkStatus: Column = {
  header: "Link Status",
  width: 96,
  cell: (password) => <LinkStatusBadge status={password.linkStatus} />,
};
const remark = (header: string) =>
  textColumn<ClientPassword>(header, (password) => password.remark, { width: 200 });

/** The firm's, by client. */
export const registerColumns = (
  onEdit: Edit,
  isRepeated: (password: ClientPassword) => boolean,
): Column[] => [
  nameColumn("Client", (password) => (
    <TwoLineCell
      initials={businessInitials(password.clientName)}
      primary={password.clientName}
      secondary={password.clientCode}
      isPlain={isRepeated(password)}
    />
  )),
  {
    header: "Master Name",
    width: 160,
    grows: true,
    cell: ({ masterName }) => <span className="font-medium text-primary">{masterName}</span>,
  },
  link,
  username,
  linkStatus,
  remark("Remark"),
  {
    header: "Actions",
    width: 140,
    numeric: true,
    blocksRowClick: true,
    cell: (password) => <PasswordActionsCell row={password} onEdit={onEdit} isOfAllClients />,
  },
];

/** One client's. */
export const clientColumns = (onEdit: Edit): Column[] => [
  nameColumn("Name", ({ masterName }) => masterName, { width: 180 }),
  link,
  username,
  linkStatus,
  remark("Remarks"),
  {
    header: "Actions",
    width: 114,
    numeric: true,
    blocksRowClick: true,
    cell: (password) => <PasswordActionsCell row={password} onEdit={onEdit} />,
  },
];
