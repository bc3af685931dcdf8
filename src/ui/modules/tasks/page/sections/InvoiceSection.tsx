import { EllipsisVertical, ReceiptIndianRupee, TrendingUp, Wallet } from "lucide-react";
import { useMemo } from "react";
import type { InvoiceStatus } from "@/contract/constants/invoices";
import type { Task } from "@/contract/tasks";
import { findTaskInvoices, type TaskInvoice, taskRevenue } from "@/rules/tasks/taskInvoices";
import { useInvoices } from "@/ui/data/invoices";
import { useTaskExpenses } from "@/ui/data/taskExpenses";
import type { BadgeVariant } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { SearchField } from "@/ui/kit/fields/SearchField";
import type { HueName } from "@/ui/kit/hues";
import { IconButton } from "@/ui/kit/IconButton";
import { formatAmount } from "@/ui/kit/numbers";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from "@/ui/kit/overlays/DropdownMenu";
import { StatTile } from "@/ui/kit/StatTile";
import { amountColumn, badgeColumn, dateColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { openInvoice } from "@/ui/modules/invoices/openInvoice";
import { openNewInvoiceForTask } from "@/ui/modules/tasks/page/openNewInvoiceForTask";
import { useSectionState } from "@/ui/modules/tasks/page/sectionState";
import { QueryState } from "@/ui/records/QueryState";
import { useEntryDialog } from "@/ui/records/useEntryDialog";
import { LinkInvoiceDialog } from "./LinkInvoiceDialog";
import { RecordsTable } from "./RecordsTable";
import { SectionPanel } from "./SectionPanel";

const STATUS_TONES: Partial<Record<InvoiceStatus, BadgeVariant>> = {
  paid: "success",
  overdue: "danger",
  draft: "neutral",
};

const createColumns = ({ businessName }: Task): TableColumn<TaskInvoice>[] => [
  {
    header: "Invoice No",
    width: 136,
    cell: (invoice) => (
      <button
        type="button"
        className="font-mono text-brand text-small tracking-[-0.02em] hover:underline"
        onClick={() => openInvoice(invoice)}
      >
        {invoice.documentNumber}
      </button>
    ),
  },
  dateColumn("Invoice Date", ({ issueDate }) => issueDate, { width: 100 }),
  textColumn("Customer", () => businessName, { width: 110 }),
  textColumn("Invoice Item", ({ billedFor }) => billedFor, { width: 110 }),
  amountColumn("Amount", ({ amount }) => amount, { form: "ungrouped", width: 92 }),
  amountColumn("Balance", ({ balance }) => balance, { form: "ungrouped", width: 92 }),
  badgeColumn(
    "Status",
    ({ status }) => status,
    ({ status }) => STATUS_TONES[status] ?? "info",
    { width: 116 },
  ),
  {
    header: "Actions",
    width: 62,
    cell: (invoice) => (
      <IconButton
        icon={EllipsisVertical}
        title="Open invoice"
        aria-label={`Open ${invoice.documentNumber}`}
        onClick={() => openInvoice(invoice)}
      />
    ),
  },
];

/** The task's revenue and profit, and the invoices that bill it. */
export function InvoiceSection({ task }: { task: Task }) {
  const query = useInvoices({ clientId: task.clientId });
  const expenses = useTaskExpenses(task.id).data?.actualAmount;
  const [search, setSearch] = useSectionState("invoices.search", "");
  const linkDialog = useEntryDialog();
  const columns = useMemo(() => createColumns(task), [task]);

  const invoices = query.data && findTaskInvoices(task, query.data);
  const revenue = invoices && taskRevenue(invoices);
  const searchText = search.trim().toLowerCase();
  const matchingInvoices = invoices?.filter(({ documentNumber }) =>
    [documentNumber, task.businessName].some((text) => text?.toLowerCase().includes(searchText)),
  );
  const count = invoices?.length ?? 0;

  return (
    <div className="grid gap-4">
      <div className="grid grid-cols-[repeat(auto-fit,minmax(200px,1fr))] gap-3">
        <MoneySummaryCard icon={ReceiptIndianRupee} hue="blue" label="Revenue (ex. Tax)" amount={revenue} />
        <MoneySummaryCard icon={Wallet} hue="orange" label="OP expense" amount={expenses} />
        <MoneySummaryCard
          icon={TrendingUp}
          hue="green"
          label="Profit"
          amount={revenue === undefined || expenses === undefined ? undefined : revenue - expenses}
          tone="success"
        />
      </div>
      <SectionPanel
        title="Link Invoice"
        actions={
          <>
            <SearchField
              placeholder="Search"
              value={search}
              onChange={setSearch}
              width={220}
              className="min-w-0 basis-30!"
            />
            <DropdownMenu>
              <DropdownMenuTrigger>
                <Button variant="tinted">Add</Button>
              </DropdownMenuTrigger>
              <DropdownMenuContent>
                <DropdownMenuItem onSelect={() => openNewInvoiceForTask(task)}>
                  Create New Invoice
                </DropdownMenuItem>
                <DropdownMenuItem onSelect={linkDialog.open}>Link Existing Invoice</DropdownMenuItem>
              </DropdownMenuContent>
            </DropdownMenu>
          </>
        }
      >
        {matchingInvoices ? (
          <RecordsTable
            label="Invoices"
            columns={columns}
            rows={matchingInvoices}
            rowsPerPage={10}
            count={count}
          />
        ) : (
          <QueryState query={query} noun="invoices" />
        )}
      </SectionPanel>
      {linkDialog.dialog && <LinkInvoiceDialog task={task} {...linkDialog.dialog} />}
    </div>
  );
}

interface MoneySummaryCardProps {
  icon: typeof Wallet;
  hue: HueName;
  label: string;
  /** Undefined while the data loads. */
  amount: number | undefined;
  tone?: "success";
}

const MoneySummaryCard = ({ amount, ...tile }: MoneySummaryCardProps) => (
  <StatTile {...tile} value={formatAmount(amount, "ungrouped")} />
);
