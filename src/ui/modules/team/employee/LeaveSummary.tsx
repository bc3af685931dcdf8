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

interface LeaveBalance {
  id: LeaveType;
  allocated: number;
  used: number;
  remaining: number;
}

const COLUMNS = [
  textColumn<LeaveBalance>("Type", ({ id }) => LEAVE_TYPE_LABEL[id]),
  numberColumn<LeaveBalance>("Allocated", ({ allocated }) => allocated),
  numberColumn<LeaveBalance>("Used", ({ used }) => used),
  numberColumn<LeaveBalance>("Remaining", ({ remaining }) => remaining),
];

/** The staff member's leave balances for this year. */
export function LeaveSummary({ employeeId, isOwn }: { employeeId: string; isOwn: boolean }) {
  const query = useLeaveBalances({ id: employeeId });
  const balances = (query.data?.balances ?? []).map((balance) => ({ ...balance, id: balance.leaveType }));
  const [isRequesting, setIsRequesting] = useState(false);
  return (
    <SectionCard
      icon={TreePalm}
      hue="orange"
      title="Leave Summary"
      actions={
        isOwn && (
          <Button size="sm" variant="primary" onClick={() => setIsRequesting(true)}>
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
      {isRequesting && <RequestLeaveDialog onClose={() => setIsRequesting(false)} />}
    </SectionCard>
  );
}
