import { TreePalm } from "lucide-react";
import { useState } from "react";
import type { LeaveType } from "@/contract/constants/leave";
import { useLeaveBalances } from "@/ui/data/leave";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { SectionCard } from "@/ui/kit/SectionCard";
import { numberColumn, textColumn } from "@/ui/kit/tables/columns";
import { RequestLeaveDialog } from "@/ui/modules/requests/RequestLeaveDialog";
import { QueryState } from "@/ui/records/QueryState";
import { CardTable } from "./CardTable";
import { LEAVE_TYPE_LABEL } from "./LeaveHistory";

interface Balance {
  id: LeaveType;
  allocated: number;
  used: number;
  remaining: number;
}

const COLUMNS = [
  textColumn<Balance>("Type", ({ id }) => LEAVE_TYPE_LABEL[id]),
  numberColumn<Balance>("Allocated", ({ allocated }) => allocated),
  numberColumn<Balance>("Used", ({ used }) => used),
  numberColumn<Balance>("Remaining", ({ remaining }) => remaining),
];

/** What the member may take this year, and has taken. */
export function LeaveSummary({ employeeId, isOwn }: { employeeId: string; isOwn: boolean }) {
  const query = useLeaveBalances({ id: employeeId });
  const balances = (query.data?.balances ?? []).map((balance) => ({ ...balance, id: balance.leaveType }));
  const [isAsking, setIsAsking] = useState(false);
  return (
    <SectionCard
      icon={TreePalm}
      hue="orange"
      title="Leave Summary"
      actions={
        isOwn && (
          <Button size="sm" variant="primary" onClick={() => setIsAsking(true)}>
            + Apply Leave
          </Button>
        )
      }
    >
      {balances.length > 0 ? (
        <CardTable label="Leave Summary" columns={COLUMNS} rows={balances} />
      ) : (
        <QueryState query={query} noun="leave balances">
          <EmptyState icon={TreePalm} hue="orange" title="No rows" />
        </QueryState>
      )}
      {isAsking && <RequestLeaveDialog onClose={() => setIsAsking(false)} />}
    </SectionCard>
  );
}
