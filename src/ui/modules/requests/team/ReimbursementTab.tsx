import { CircleCheck, Clock, IndianRupee, Receipt } from "lucide-react";
import { useState } from "react";
import type { ReimbursementStatus } from "@/contract/constants/reimbursement";
import type { ReimbursementRequest } from "@/contract/reimbursement";
import {
  useApproveReimbursement,
  useReimbursementList,
  useRejectReimbursement,
} from "@/ui/data/reimbursement";
import { Button } from "@/ui/kit/Button";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { amountColumn, dateColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { RequestReimbursementDialog } from "@/ui/modules/requests/RequestReimbursementDialog";
import { requestStatusColumn } from "@/ui/modules/requests/requestStatusColumn";
import { useRequestDecision } from "@/ui/modules/requests/useRequestDecision";
import { Can } from "@/ui/modules/team/permissions/Can";
import { RequestsCard } from "./RequestsCard";

const COLUMNS: TableColumn<ReimbursementRequest>[] = [
  textColumn("Category", ({ category }) => category),
  dateColumn("Expense Date", ({ expenseDate }) => expenseDate),
  amountColumn("Amount", ({ amount }) => amount, { width: 110 }),
  requestStatusColumn(),
];

/** The staff's requests to get back expenses that they have paid for the firm. */
export function ReimbursementTab() {
  const query = useReimbursementList();
  const decision = useRequestDecision(
    "reimbursement",
    useApproveReimbursement().mutateAsync,
    useRejectReimbursement().mutateAsync,
  );
  const [isClaiming, setIsClaiming] = useState(false);
  const count = (status?: ReimbursementStatus) =>
    query.data?.filter((claim) => !status || claim.status === status).length ?? "—";
  return (
    <>
      <StatCardStrip
        items={[
          { label: "Requests", icon: Receipt, value: count() },
          { label: "Pending", icon: Clock, tone: "warning", value: count("pending") },
          { label: "Approved", icon: CircleCheck, tone: "success", value: count("approved") },
          { label: "Paid", icon: IndianRupee, tone: "neutral", value: count("paid") },
        ]}
      />
      <RequestsCard
        icon={Receipt}
        title="All Reimbursements"
        query={query}
        noun="reimbursement requests"
        columns={COLUMNS}
        decision={decision}
        module="reimbursement"
        createButton={
          <Can module="reimbursement" action="create">
            <Button variant="primary" onClick={() => setIsClaiming(true)}>
              + Request Reimbursement
            </Button>
          </Can>
        }
      />
      {isClaiming && <RequestReimbursementDialog onClose={() => setIsClaiming(false)} />}
    </>
  );
}
