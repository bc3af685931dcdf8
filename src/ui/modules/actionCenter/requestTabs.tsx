import { useState } from "react";
import { useApproveLeave, useLeaveList, useRejectLeave } from "@/ui/data/leave";
import {
  useApproveReimbursement,
  useReimbursementList,
  useRejectReimbursement,
} from "@/ui/data/reimbursement";
import { formatAmount } from "@/ui/kit/numbers";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";
import { formatLeaveDates, formatLeaveDuration } from "@/ui/modules/requests/leaveText";
import { useRequestDecision } from "@/ui/modules/requests/useRequestDecision";
import { ActionList } from "./ActionList";
import { type ActionTab, countIfLoaded } from "./actionTab";
import { RequestRow } from "./RequestRow";

type ShownStatus = "pending" | "approved";

interface StatusTabsProps {
  /** The label of the tab with approved requests, such as "Claimed". */
  approvedLabel: string;
  value: ShownStatus;
  onValueChange: (status: ShownStatus) => void;
}

const StatusTabs = ({ approvedLabel, value, onValueChange }: StatusTabsProps) => (
  <SegmentedTabs
    variant="pill"
    aria-label="Requests"
    items={[
      { id: "pending", label: "Pending" },
      { id: "approved", label: approvedLabel },
    ]}
    value={value}
    onValueChange={(id) => onValueChange(id as ShownStatus)}
  />
);

const EMPTY_LEAVE_TEXT = {
  pending: {
    title: "No Leave Requests Pending",
    description: "Requests awaiting your approval appear here.",
  },
  approved: { title: "No Approved Leave", description: "Approved leave requests will show up here." },
};

export function useLeaveApprovals(): ActionTab {
  const [status, setStatus] = useState<ShownStatus>("pending");
  const query = useLeaveList({ status });
  const rows = query.data ?? [];
  const approve = useApproveLeave().mutateAsync;
  const decision = useRequestDecision(
    "leave request",
    approve,
    useRejectLeave().mutateAsync,
    "leave request",
  );
  return {
    id: "leaveApprovals",
    label: "Leave Approvals",
    count: countIfLoaded(rows, query),
    content: (
      <>
        <StatusTabs approvedLabel="Approved" value={status} onValueChange={setStatus} />
        <ActionList rows={rows} query={query} noun="leave requests" emptyText={EMPTY_LEAVE_TEXT[status]}>
          {(leave) => (
            <RequestRow
              request={leave}
              details={`${leave.leaveType} · ${formatLeaveDuration(leave.days)} · ${formatLeaveDates(leave)}`}
              approvedLabel="Approved"
              decision={decision}
            />
          )}
        </ActionList>
      </>
    ),
  };
}

const EMPTY_CLAIMS_TEXT = {
  pending: {
    title: "No Reimbursements Pending",
    description: "Reimbursement claims awaiting approval appear here.",
  },
  approved: {
    title: "No Claimed Reimbursements",
    description: "Approved reimbursement claims will show up here.",
  },
};

export function useReimbursements(): ActionTab {
  const [status, setStatus] = useState<ShownStatus>("pending");
  const query = useReimbursementList({ status });
  const rows = query.data ?? [];
  const approve = useApproveReimbursement().mutateAsync;
  const decision = useRequestDecision(
    "reimbursement",
    approve,
    useRejectReimbursement().mutateAsync,
    "reimbursement",
  );
  return {
    id: "reimbursement",
    label: "Reimbursement",
    count: countIfLoaded(rows, query),
    content: (
      <>
        <StatusTabs approvedLabel="Claimed" value={status} onValueChange={setStatus} />
        <ActionList rows={rows} query={query} noun="claims" emptyText={EMPTY_CLAIMS_TEXT[status]}>
          {(claim) => (
            <RequestRow
              request={claim}
              details={[claim.category, claim.clientName, claim.description].filter(Boolean).join(" · ")}
              amount={formatAmount(claim.amount)}
              approvedLabel="Claimed"
              decision={decision}
            />
          )}
        </ActionList>
      </>
    ),
  };
}
