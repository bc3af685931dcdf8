import { Plane, Plus, Trash2 } from "lucide-react";
import { useState } from "react";
import type { LeaveRequest } from "@/contract/leave";
import { useAuthStore, usePermissions } from "@/ui/data/authStore";
import { useApproveLeave, useCancelLeave, useLeaveList, useRejectLeave } from "@/ui/data/leave";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { shiftDate } from "@/ui/kit/dates";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { SectionHeader } from "@/ui/kit/SectionHeader";
import { codeColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { FullWidthTable } from "@/ui/kit/tables/FullWidthTable";
import { capitalize } from "@/ui/kit/text";
import { DecisionButtons } from "@/ui/modules/requests/DecisionButtons";
import { RequestLeaveDialog } from "@/ui/modules/requests/RequestLeaveDialog";
import { QueryState } from "@/ui/records/QueryState";
import { useSaving } from "@/ui/records/useSaving";
import { formatLeaveDates, formatLeaveDuration, LEAVE_STATUS_BADGE } from "./leaveText";
import { useRequestDecision } from "./useRequestDecision";

const DAYS_AHEAD = 30;

const COLUMNS: TableColumn<LeaveRequest>[] = [
  textColumn("Employee", ({ employeeName, userId }) => employeeName ?? userId, { width: 136 }),
  textColumn("Leave Type", ({ leaveType }) => capitalize(leaveType), { width: 92 }),
  textColumn("Duration", ({ days }) => formatLeaveDuration(days), { width: 110 }),
  codeColumn("Dates", formatLeaveDates, { width: 214, grows: true }),
];

/** The staff's leave in the next 30 days. Pending requests have buttons for users who can approve them. */
export function UpcomingLeave({ today }: { today: string }) {
  const userId = useAuthStore((store) => store.userId);
  const canDecide = usePermissions().can("attendanceLeave", "approve");
  const query = useLeaveList();
  const approveLeave = useApproveLeave().mutateAsync;
  const leaveDecision = useRequestDecision(
    "leave request",
    approveLeave,
    useRejectLeave().mutateAsync,
    "leave request",
  );
  const cancellation = useSaving(useCancelLeave().mutateAsync, {
    successMessage: "Leave request deleted",
    errorTitle: "Could not delete leave request",
  });
  const [requestIdToDelete, setRequestIdToDelete] = useState<string>();
  const [isRequesting, setIsRequesting] = useState(false);

  const lastDay = shiftDate(today, DAYS_AHEAD);
  const rows = (query.data ?? [])
    .filter(({ status, startDate, endDate }) => {
      return status !== "cancelled" && endDate >= today && startDate <= lastDay;
    })
    .sort((one, other) => one.startDate.localeCompare(other.startDate));

  const renderStatus = ({ id, status, userId: requester }: LeaveRequest) => {
    const isOwn = requester === userId;
    if (status === "pending" && !isOwn && canDecide) {
      return <DecisionButtons requestId={id} decision={leaveDecision} variant="secondary" />;
    }
    const { label, variant } = LEAVE_STATUS_BADGE[status];
    return (
      <span className="flex items-center gap-1.5">
        <Badge variant={variant}>{label}</Badge>
        {isOwn && status !== "rejected" && (
          <IconButton icon={Trash2} title="Delete leave request" onClick={() => setRequestIdToDelete(id)} />
        )}
      </span>
    );
  };

  return (
    <section className="min-w-0 border-faint border-l max-[1199px]:border-t max-[1199px]:border-l-0">
      <SectionHeader
        className="min-h-18.5 py-5 pr-2.5 pl-5 narrow:pr-1.5 narrow:pl-4 short:py-4"
        title="Upcoming employee leave"
        subtitle="Requested, approved and rejected leave for the next 30 days"
        actions={
          <Button onClick={() => setIsRequesting(true)}>
            <Icon icon={Plus} size={14} />
            Apply leave
          </Button>
        }
      />
      <FullWidthTable
        label="Upcoming employee leave"
        columns={[...COLUMNS, { header: "Status", width: 164, cell: renderStatus }]}
        rows={rows}
      >
        <QueryState query={query} noun="leave requests">
          <EmptyState
            icon={Plane}
            title="No leave ahead"
            description="Requested, approved and rejected leave for the next 30 days appear here."
          />
        </QueryState>
      </FullWidthTable>
      {requestIdToDelete && (
        <ConfirmDialog
          onClose={() => setRequestIdToDelete(undefined)}
          tone="danger"
          title="Delete leave request"
          description="This withdraws your leave request. Approved leave days go back to your balance."
          confirmLabel="Delete"
          onConfirm={() => cancellation.save(requestIdToDelete)}
        />
      )}
      {isRequesting && <RequestLeaveDialog onClose={() => setIsRequesting(false)} />}
    </section>
  );
}
