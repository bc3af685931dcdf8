import type { ClientPassword } from "@/contract/clientPasswords";
import { codeColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { TwoLineCell } from "@/ui/kit/tables/TwoLineCell";
import { businessInitials } from "@/ui/kit/text";
import { LinkStatusBadge } from "@/ui/modules/passwords/LinkStatusBadge";
import { PasswordActionsCell } from "./PasswordActionsCell";

type Column = TableColumn<ClientPassword>;
type EditHandler = (password: ClientPassword) => void;

const linkColumn = textColumn<ClientPassword>("Link", (password) => password.link, { width: 240 });
const usernameColumn = codeColumn<ClientPassword>("Username", (password) => password.username, {
  width: 190,
});
const linkStatusColumn: Column = {
  header: "Link Status",
  width: 96,
  cell: (password) => <LinkStatusBadge status={password.linkStatus} />,
};
const createRemarkColumn = (header: string) =>
  textColumn<ClientPassword>(header, (password) => password.remark, { width: 200 });

export const passwordRegisterColumns = (
  onEdit: EditHandler,
  isClientRepeated: (password: ClientPassword) => boolean,
): Column[] => [
  nameColumn("Client", (password) => (
    <TwoLineCell
      initials={businessInitials(password.clientName)}
      primary={password.clientName}
      secondary={password.clientCode}
      isPlain={isClientRepeated(password)}
    />
  )),
  {
    header: "Master Name",
    width: 160,
    grows: true,
    cell: ({ masterName }) => <span className="font-medium text-primary">{masterName}</span>,
  },
  linkColumn,
  usernameColumn,
  linkStatusColumn,
  createRemarkColumn("Remark"),
  {
    header: "Actions",
    width: 140,
    numeric: true,
    blocksRowClick: true,
    cell: (password) => <PasswordActionsCell row={password} onEdit={onEdit} isInRegister />,
  },
];

export const clientPasswordColumns = (onEdit: EditHandler): Column[] => [
  nameColumn("Name", ({ masterName }) => masterName, { width: 180 }),
  linkColumn,
  usernameColumn,
  linkStatusColumn,
  createRemarkColumn("Remarks"),
  {
    header: "Actions",
    width: 114,
    numeric: true,
    blocksRowClick: true,
    cell: (password) => <PasswordActionsCell row={password} onEdit={onEdit} />,
  },
];
