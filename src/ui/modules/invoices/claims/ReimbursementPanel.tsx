import { Plus, Receipt } from "lucide-react";
import { useState } from "react";
import type { ReimbursementRequest } from "@/contract/reimbursement";
import { useAuthStore, usePermissions } from "@/ui/data/authStore";
import {
  useApproveReimbursement,
  useReimbursementList,
  useRejectReimbursement,
} from "@/ui/data/reimbursement";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";
import { amountColumn, dateColumn, nameColumn, textColumn } from "@/ui/kit/tables/columns";
import { DataTable, type TableColumn } from "@/ui/kit/tables/DataTable";
import { DecisionButtons } from "@/ui/modules/requests/DecisionButtons";
import { RequestReimbursementDialog } from "@/ui/modules/requests/RequestReimbursementDialog";
import { requestStatusColumn } from "@/ui/modules/requests/requestStatusColumn";
import { useRequestDecision } from "@/ui/modules/requests/useRequestDecision";
import { QueryState } from "@/ui/records/QueryState";

const VIEWS = [
  { id: "pending", label: "Pending" },
  { id: "approved", label: "Claimed" },
];

const COLUMNS: TableColumn<ReimbursementRequest>[] = [
  nameColumn("Employee", ({ employeeName }) => employeeName, { width: 190 }),
  textColumn("Category", ({ category }) => category),
  textColumn("Client", ({ clientName }) => clientName, { width: 200 }),
  dateColumn("Expense Date", ({ expenseDate }) => expenseDate),
  amountColumn("Amount", ({ amount }) => amount),
  requestStatusColumn(),
];

/** The staff's claims for expenses that they have paid for the firm. */
export function ReimbursementPanel() {
  const userId = useAuthStore((store) => store.userId);
  const canDecide = usePermissions().can("reimbursement", "approve");
  const query = useReimbursementList();
  const approveClaim = useApproveReimbursement().mutateAsync;
  const decision = useRequestDecision("reimbursement", approveClaim, useRejectReimbursement().mutateAsync);
  const [view, setView] = useState("pending");
  const [isRequesting, setIsRequesting] = useState(false);
  const showsPending = view === "pending";
  const claims = (query.data ?? []).filter(({ status }) => (status === "pending") === showsPending);

  const decisionColumn: TableColumn<ReimbursementRequest> = {
    header: "Decision",
    width: 170,
    blocksRowClick: true,
    cell: ({ id, userId: claimantId, decidesHimself }) =>
      // Users can't decide on their own claims, unless no other user may.
      (claimantId !== userId || decidesHimself) && <DecisionButtons requestId={id} decision={decision} />,
  };

  return (
    <>
      <div className="flex shrink-0 flex-wrap items-center justify-between gap-2">
        <SegmentedTabs
          variant="pill"
          aria-label="Claims"
          items={VIEWS}
          value={view}
          onValueChange={setView}
        />
        <Button variant="primary" onClick={() => setIsRequesting(true)}>
          <Icon icon={Plus} size={14} />
          Request Reimbursement
        </Button>
      </div>
      <DataTable
        key={view}
        fillHeight
        columns={showsPending && canDecide ? [...COLUMNS, decisionColumn] : COLUMNS}
        data={claims}
        emptyState={
          <QueryState query={query} noun="claims">
            <EmptyState
              icon={Receipt}
              title={showsPending ? "No pending reimbursements" : "No claimed reimbursements"}
              description="Expense claims submitted by employees will show up here."
              action={<Button onClick={() => setIsRequesting(true)}>+ Request Reimbursement</Button>}
            />
          </QueryState>
        }
      />
      {isRequesting && <RequestReimbursementDialog onClose={() => setIsRequesting(false)} />}
    </>
  );
}
