import { CalendarCheck, CalendarClock, CalendarDays, CalendarX } from "lucide-react";
import { useState } from "react";
import type { LeaveStatus, LeaveType } from "@/contract/constants/leave";
import type { LeaveRequest } from "@/contract/leave";
import { useApproveLeave, useLeaveList, useRejectLeave } from "@/ui/data/leave";
import { Button } from "@/ui/kit/Button";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { dateColumn, numberColumn, textColumn } from "@/ui/kit/tables/columns";
import type { TableColumn } from "@/ui/kit/tables/DataTable";
import { RequestLeaveDialog } from "@/ui/modules/requests/RequestLeaveDialog";
import { requestStatusColumn } from "@/ui/modules/requests/requestStatusColumn";
import { useRequestDecision } from "@/ui/modules/requests/useRequestDecision";
import { Can } from "@/ui/modules/team/permissions/Can";
import { RequestsCard } from "./RequestsCard";

const LEAVE_TYPE_LABEL: Record<LeaveType, string> = {
  casual: "Casual",
  sick: "Sick",
  earned: "Earned",
  lwp: "Leave without pay",
};

const COLUMNS: TableColumn<LeaveRequest>[] = [
  textColumn("Leave Type", ({ leaveType }) => LEAVE_TYPE_LABEL[leaveType], { width: 120 }),
  dateColumn("Start Date", ({ startDate }) => startDate, { width: 108 }),
  dateColumn("End Date", ({ endDate }) => endDate, { width: 108 }),
  numberColumn("Days", ({ days }) => days, { width: 62 }),
  requestStatusColumn(),
];

export function LeaveTab() {
  const query = useLeaveList();
  const decision = useRequestDecision("leave", useApproveLeave().mutateAsync, useRejectLeave().mutateAsync);
  const [isRequesting, setIsRequesting] = useState(false);
  const count = (status?: LeaveStatus) =>
    query.data?.filter((leave) => !status || leave.status === status).length ?? "—";
  return (
    <>
      <StatCardStrip
        items={[
          { label: "Applications", icon: CalendarDays, value: count() },
          { label: "Pending", icon: CalendarClock, tone: "warning", value: count("pending") },
          { label: "Approved", icon: CalendarCheck, tone: "success", value: count("approved") },
          { label: "Rejected", icon: CalendarX, tone: "danger", value: count("rejected") },
        ]}
      />
      <RequestsCard
        icon={CalendarDays}
        title="All Applications"
        query={query}
        noun="leave applications"
        columns={COLUMNS}
        decision={decision}
        module="attendanceLeave"
        createButton={
          <Can module="attendanceLeave" action="create">
            <Button variant="primary" onClick={() => setIsRequesting(true)}>
              + Request Leave
            </Button>
          </Can>
        }
      />
      {isRequesting && <RequestLeaveDialog onClose={() => setIsRequesting(false)} />}
    </>
  );
}
