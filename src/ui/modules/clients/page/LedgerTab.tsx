import { ArrowLeftRight, BookOpen, Eye, Scale, Wallet } from "lucide-react";
import { useState } from "react";
import type { LedgerEntry } from "@/contract/clients";
import { roundToPaise } from "@/contract/rupees";
import { financialYearOf } from "@/rules/calendar/financialYear";
import { useBillingOrgOptions } from "@/ui/data/billingOrgs";
import { useClientLedger } from "@/ui/data/clients";
import { Button } from "@/ui/kit/Button";
import { formatDateOnly } from "@/ui/kit/dates";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Select } from "@/ui/kit/fields/Select";
import { IconButton } from "@/ui/kit/IconButton";
import { formatAmount } from "@/ui/kit/numbers";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { SectionCard } from "@/ui/kit/SectionCard";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { amountColumn, codeColumn, dateColumn, textColumn } from "@/ui/kit/tables/columns";
import { DataTable, type TableColumn } from "@/ui/kit/tables/DataTable";
import { useToday } from "@/ui/kit/useToday";
import { openInvoice } from "@/ui/modules/invoices/openInvoice";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { FinancialYearSwitcher } from "@/ui/records/FinancialYearSwitcher";
import { QueryState } from "@/ui/records/QueryState";

/** Rounded, because the sums can contain floating-point errors of less than a paisa. */
const balanceBefore = ({ balance, debit, credit }: LedgerEntry) => roundToPaise(balance - debit + credit);

const COLUMNS: TableColumn<LedgerEntry>[] = [
  dateColumn("Date", ({ date }) => date),
  textColumn("Particulars", ({ particulars }) => particulars, { width: 110 }),
  codeColumn("Reference", ({ reference }) => reference, { width: 130, grows: true }),
  textColumn("Billing Org", ({ billingOrg }) => billingOrg, { width: 90 }),
  amountColumn("Debit (₹)", ({ debit }) => debit || null, { width: 110, grows: true }),
  amountColumn("Credit (₹)", ({ credit }) => credit || null, { width: 110, grows: true }),
  amountColumn("Balance (₹)", ({ balance }) => balance || null, { width: 110, grows: true }),
  {
    header: "",
    width: 54,
    cell: ({ sourceType, sourceId, reference }) =>
      sourceType === "invoice" &&
      sourceId && (
        <IconButton
          icon={Eye}
          title="View invoice"
          aria-label={`View invoice ${reference ?? ""}`}
          onClick={() => openInvoice({ id: sourceId, documentNumber: reference ?? "Invoice" })}
        />
      ),
  },
];

/** What the firm has invoiced to a client and received from them in a financial year. */
export function LedgerTab({ clientId }: { clientId: string }) {
  const [year, setYear] = useStateWithDefault(financialYearOf(useToday()));
  const [billingOrgId, setBillingOrgId] = useState<string>();
  const query = useClientLedger(clientId, { fy: year, billingOrgId });
  const entries = query.data ?? [];
  const [firstEntry, lastEntry] = [entries[0], entries.at(-1)];

  return (
    <>
      <div className="flex shrink-0 flex-wrap items-center gap-2">
        <div className="w-55">
          <Select
            aria-label="Billing organisation"
            placeholder="All Billing Orgs"
            options={useBillingOrgOptions()}
            value={billingOrgId}
            onValueChange={setBillingOrgId}
          />
        </div>
        <Button onClick={() => showComingSoonToast("Add opening balance")}>+ Add Opening Balance</Button>
        <Button onClick={() => showComingSoonToast("Date range")}>Date Range</Button>
        <FinancialYearSwitcher year={year} onChange={setYear} />
        <Button onClick={() => showComingSoonToast("Download ledger")}>Download</Button>
        <Button onClick={() => showComingSoonToast("Ledger summary")}>Summary</Button>
      </div>
      <StatCardStrip
        items={[
          {
            label: `Opening Balance as of ${formatDateOnly(firstEntry?.date)}`,
            value: formatAmount(firstEntry ? balanceBefore(firstEntry) : query.data && 0),
            icon: Scale,
            tone: "blue",
          },
          { label: "Transactions", value: query.data?.length ?? "—", icon: ArrowLeftRight, tone: "purple" },
          {
            label: "Closing Balance",
            value: formatAmount(lastEntry?.balance || null),
            icon: Wallet,
            tone: "teal",
          },
        ]}
      />
      <SectionCard icon={BookOpen} hue="blue" title="Ledger" count={query.data?.length}>
        {entries.length > 0 ? (
          <DataTable filterKey={`${year} ${billingOrgId}`} columns={COLUMNS} data={entries} />
        ) : (
          <QueryState query={query} noun="transactions">
            <EmptyState icon={BookOpen} title="No transactions found for this period" />
          </QueryState>
        )}
      </SectionCard>
      {query.data && (
        <p className="text-faint text-small">Showing {entries.length} transactions · Amounts in INR</p>
      )}
    </>
  );
}
