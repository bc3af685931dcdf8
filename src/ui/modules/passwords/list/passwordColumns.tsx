import { ArrowUpRight, Eye, Pencil, Trash2, X } from "lucide-react";
import type { ClientPassword } from "@/contract/clientPasswords";
import { IconButton } from "@/ui/kit/IconButton";
import { codeColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { TwoLineCell } from "@/ui/kit/tables/TwoLineCell";
import { isWebAddress } from "@/ui/kit/WebLink";
import { businessInitials } from "@/ui/kit/words";
import { LinkStatusBadge } from "@/ui/modules/passwords/LinkStatusBadge";
import type { PasswordActions } from "./usePasswordActions";

type Column = TableColumn<ClientPassword>;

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
  { reveal, edit, remove }: PasswordActions,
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
  textColumn("Master Name", ({ masterName }) => masterName, { width: 160 }),
  link,
  username,
  linkStatus,
  remark("Remark"),
  {
    header: "Actions",
    width: 140,
    numeric: true,
    keepsClicks: true,
    cell: (password) => {
      const name = `${password.masterName} for ${password.clientName}`;
      return (
        <div className="flex justify-end">
          <IconButton
            icon={Eye}
            title="Reveal password"
            aria-label={`Reveal password of ${name}`}
            onClick={() => reveal(password)}
          />
          <IconButton icon={Pencil} title="Edit" aria-label={`Edit ${name}`} onClick={() => edit(password)} />
          <IconButton
            icon={ArrowUpRight}
            title="Launch"
            aria-label={`Launch ${name}`}
            disabled={!isWebAddress(password.link)}
            onClick={() => window.open(password.link)}
          />
          <IconButton
            icon={X}
            title="Delete"
            aria-label={`Delete ${name}`}
            color="danger"
            onClick={() => remove(password)}
          />
        </div>
      );
    },
  },
];

/** One client's. */
export const clientColumns = ({ reveal, edit, remove }: PasswordActions): Column[] => [
  nameColumn("Name", ({ masterName }) => masterName, { width: 180 }),
  link,
  username,
  linkStatus,
  remark("Remarks"),
  {
    header: "Actions",
    width: 114,
    numeric: true,
    keepsClicks: true,
    cell: (password) => (
      <div className="flex justify-end">
        <IconButton
          icon={Eye}
          title="Reveal password"
          aria-label={`Reveal password of ${password.masterName}`}
          onClick={() => reveal(password)}
        />
        <IconButton
          icon={Pencil}
          title="Edit password"
          aria-label={`Edit password of ${password.masterName}`}
          onClick={() => edit(password)}
        />
        <IconButton
          icon={Trash2}
          title="Delete password"
          aria-label={`Delete password of ${password.masterName}`}
          color="danger"
          onClick={() => remove(password)}
        />
      </div>
    ),
  },
];
