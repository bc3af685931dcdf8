import { useAuthStore, usePermissions } from "@/ui/data/authStore";
import { Badge } from "@/ui/kit/Badge";
import { DecisionButtons } from "@/ui/modules/requests/DecisionButtons";
import type { useRequestDecision } from "@/ui/modules/requests/useRequestDecision";
import { ActionRow } from "./ActionList";

interface RequestRowProps {
  request: {
    id: string;
    userId: string;
    employeeName: string | null;
    status: string;
    decidesHimself?: boolean;
  };
  details: string;
  amount?: string;
  /** The status of an approved request, such as "Claimed". */
  approvedLabel: string;
  decision: ReturnType<typeof useRequestDecision>;
}

/**
 * A staff member's request, with buttons if the user can decide on it. The server sets `decidesHimself` on the user's own
 * requests if no other staff member can decide on them.
 */
export function RequestRow({ request, details, amount, approvedLabel, decision }: RequestRowProps) {
  const { id, userId, employeeName, status, decidesHimself } = request;
  const isOwn = useAuthStore((store) => store.userId) === userId;
  const canDecide = usePermissions().can("attendanceLeave", "approve") && (!isOwn || decidesHimself);
  return (
    <ActionRow
      title={employeeName ?? "—"}
      details={details}
      view={{ kind: "teamDetail", employeeId: userId }}
      viewTitle={employeeName ?? "Team"}
      aside={amount && <span className="font-mono text-primary">{amount}</span>}
    >
      {status !== "pending" && <Badge variant="info">{approvedLabel}</Badge>}
      {status === "pending" && !canDecide && <Badge variant="warning">Awaiting approval</Badge>}
      {status === "pending" && canDecide && <DecisionButtons requestId={id} decision={decision} />}
    </ActionRow>
  );
}
