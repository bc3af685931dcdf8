import { ReceiptIndianRupee } from "lucide-react";
import type { InvoiceStatus } from "@/contract/constants/invoices";
import type { Invoice } from "@/contract/invoices";
import { useInvoicesForClients } from "@/ui/data/invoices";
import type { BadgeVariant } from "@/ui/kit/Badge";
import { IconTile } from "@/ui/kit/IconTile";
import { amountColumn, badgeColumn, dateColumn, nameColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { openInvoice } from "@/ui/modules/invoices/openInvoice";
import { GroupRecords } from "./GroupRecords";

const STATUS_TONE: Record<InvoiceStatus, BadgeVariant> = {
  draft: "neutral",
  sent: "info",
  partially_paid: "warning",
  paid: "success",
  overdue: "danger",
  converted: "neutral",
};

const COLUMNS: TableColumn<Invoice>[] = [
  nameColumn("Invoice", ({ documentNumber }) => (
    <span className="flex items-center gap-2.5">
      <IconTile icon={ReceiptIndianRupee} hue="green" size={30} />
      {/* This button makes the row usable by keyboard. A click on it opens the invoice through `onRowClick`. */}
      <button type="button" className="font-mono text-brand text-small hover:underline">
        {documentNumber}
      </button>
    </span>
  )),
  dateColumn("Issue date", ({ issueDate }) => issueDate),
  amountColumn("Amount", ({ totalPayable }) => totalPayable),
  badgeColumn(
    "Status",
    ({ status }) => status.replace("_", " "),
    ({ status }) => STATUS_TONE[status],
    { width: 164 },
  ),
];

/** The invoices of all clients in a group, sorted by client. */
export const GroupInvoicesTab = ({ clientIds }: { clientIds: readonly string[] }) => (
  <GroupRecords
    icon={ReceiptIndianRupee}
    title="Invoices"
    records={useInvoicesForClients(clientIds)}
    columns={COLUMNS}
    onRowClick={openInvoice}
  />
);
