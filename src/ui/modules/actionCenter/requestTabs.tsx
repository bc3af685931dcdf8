import { useState } from "react";
import { useApproveLeave, useLeaveList, useRejectLeave } from "@/ui/data/leave";
import {
  useApproveReimbursement,
  useReimbursementList,
  useRejectReimbursement,
} from "@/ui/data/reimbursement";
import { formatAmount } from "@/ui/kit/numbers";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";
import { formatLeaveDates, formatLeaveDuration } from "@/ui/modules/requests/leaveWords";
import { useDecision } from "@/ui/modules/requests/useDecision";
import { ActionList } from "./ActionList";
import { type ActionTab, countOf } from "./actionTab";
import { RequestRow } from "./RequestRow";

type Answer = "pending" | "approved";

interface AnswerTabsProps {
  /** What the approved ones are called. */
  approved: string;
  value: Answer;
  onValueChange: (answer: Answer) => void;
}

const AnswerTabs = ({ approved, value, onValueChange }: AnswerTabsProps) => (
  <SegmentedTabs
    variant="pill"
    aria-label="Requests"
    items={[
      { id: "pending", label: "Pending" },
      { id: "approved", label: approved },
    ]}
    value={value}
    onValueChange={(id) => onValueChange(id as Answer)}
  />
);

const NO_LEAVE = {
  pending: {
    title: "No Leave Requests Pending",
    description: "Requests awaiting your approval appear here.",
  },
  approved: { title: "No Approved Leave", description: "Approved leave requests will show up here." },
};

export function useLeaveApprovals(): ActionTab {
  const [status, setStatus] = useState<Answer>("pending");
  const query = useLeaveList({ status });
  const rows = query.data ?? [];
  const approve = useApproveLeave().mutateAsync;
  const decision = useDecision("leave request", approve, useRejectLeave().mutateAsync, "leave request");
  return {
    id: "leaveApprovals",
    label: "Leave Approvals",
    count: countOf(rows, query),
    content: (
      <>
        <AnswerTabs approved="Approved" value={status} onValueChange={setStatus} />
        <ActionList rows={rows} query={query} noun="leave requests" empty={NO_LEAVE[status]}>
          {(leave) => (
            <RequestRow
              request={leave}
              details={`${leave.leaveType} · ${formatLeaveDuration(leave.days)} · ${formatLeaveDates(leave)}`}
              approved="Approved"
              decision={decision}
            />
          )}
        </ActionList>
      </>
    ),
  };
}

const NO_CLAIMS = {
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
  const [status, setStatus] = useState<Answer>("pending");
  const query = useReimbursementList({ status });
  const rows = query.data ?? [];
  const approve = useApproveReimbursement().mutateAsync;
  const decision = useDecision(
    "reimbursement",
    approve,
    useRejectReimbursement().mutateAsync,
    "reimbursement",
  );
  return {
    id: "reimbursement",
    label: "Reimbursement",
    count: countOf(rows, query),
    content: (
      <>
        <AnswerTabs approved="Claimed" value={status} onValueChange={setStatus} />
        <ActionList rows={rows} query={query} noun="claims" empty={NO_CLAIMS[status]}>
          {(claim) => (
            <RequestRow
              request={claim}
              details={[claim.category, claim.clientName, claim.description].filter(Boolean).join(" · ")}
              amount={formatAmount(claim.amount)}
              approved="Claimed"
              decision={decision}
            />
          )}
        </ActionList>
      </>
    ),
  };
}
