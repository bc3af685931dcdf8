import { ReceiptIndianRupee } from "lucide-react";
import { useState } from "react";
import type { ReimbursementRequest } from "@/contract/reimbursement";
import { useReimbursementList } from "@/ui/data/reimbursement";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { SectionCard } from "@/ui/kit/SectionCard";
import { amountColumn, dateColumn, nameColumn } from "@/ui/kit/tables/columns";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { RequestReimbursementDialog } from "@/ui/modules/requests/RequestReimbursementDialog";
import { requestStatusColumn } from "@/ui/modules/requests/requestStatusColumn";
import { QueryState } from "@/ui/records/QueryState";

const COLUMNS = [
  nameColumn<ReimbursementRequest>("Category", ({ category }) => category),
  dateColumn<ReimbursementRequest>("Expense Date", ({ expenseDate }) => expenseDate, { width: 160 }),
  amountColumn<ReimbursementRequest>("Amount", ({ amount }) => amount),
  requestStatusColumn<ReimbursementRequest>(),
];

/** The expenses that the staff member has paid for the firm. */
export function ClaimsTab({ employeeId, isOwn }: { employeeId: string; isOwn: boolean }) {
  const query = useReimbursementList({ id: employeeId });
  const [isClaiming, setIsClaiming] = useState(false);
  return (
    <SectionCard
      icon={ReceiptIndianRupee}
      hue="green"
      title="Expense Claims"
      actions={
        isOwn && (
          <Button size="sm" variant="primary" onClick={() => setIsClaiming(true)}>
            + Apply Reimbursement
          </Button>
        )
      }
    >
      {query.data?.length ? (
        <DataTable columns={COLUMNS} data={query.data} />
      ) : (
        <QueryState query={query} noun="claims">
          <EmptyState icon={ReceiptIndianRupee} hue="green" title="No rows" />
        </QueryState>
      )}
      {isClaiming && <RequestReimbursementDialog onClose={() => setIsClaiming(false)} />}
    </SectionCard>
  );
}
