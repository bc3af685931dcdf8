import { History } from "lucide-react";
import type { LeaveType } from "@/contract/constants/leave";
import type { LeaveRequest } from "@/contract/leave";
import { useLeaveList } from "@/ui/data/leave";
import { Badge } from "@/ui/kit/Badge";
import { EmptyState } from "@/ui/kit/EmptyState";
import { SectionCard } from "@/ui/kit/SectionCard";
import { dateColumn, numberColumn, textColumn } from "@/ui/kit/tables/columns";
import { requestStatusColumn } from "@/ui/modules/requests/requestStatusColumn";
import { QueryState } from "@/ui/records/QueryState";
import { CardTable } from "./CardTable";

export const LEAVE_TYPE_LABEL: Record<LeaveType, string> = {
  casual: "Casual",
  sick: "Sick",
  earned: "Earned",
  lwp: "LWP",
};

const COLUMNS = [
  textColumn<LeaveRequest>("Type", ({ leaveType }) => LEAVE_TYPE_LABEL[leaveType]),
  dateColumn<LeaveRequest>("Start", ({ startDate }) => startDate),
  dateColumn<LeaveRequest>("End", ({ endDate }) => endDate),
  numberColumn<LeaveRequest>("Days", ({ days }) => days),
  requestStatusColumn<LeaveRequest>(),
];

export function LeaveHistory({ employeeId }: { employeeId: string }) {
  const query = useLeaveList({ id: employeeId });
  const requests = query.data ?? [];
  return (
    <SectionCard
      icon={History}
      hue="pink"
      title="Leave History"
      actions={requests.length > 0 && <Badge variant="pink">{requests.length}</Badge>}
    >
      {requests.length > 0 ? (
        <CardTable label="Leave History" fillHeight columns={COLUMNS} rows={requests} />
      ) : (
        <QueryState query={query} noun="leave requests">
          <EmptyState icon={History} hue="pink" title="No rows" />
        </QueryState>
      )}
    </SectionCard>
  );
}
