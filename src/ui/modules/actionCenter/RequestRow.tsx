import { useAuthStore, usePermissions } from "@/ui/data/authStore";
import { Badge } from "@/ui/kit/Badge";
import { DecisionButtons } from "@/ui/modules/requests/DecisionButtons";
import type { useDecision } from "@/ui/modules/requests/useDecision";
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
  /** What an approved one is called. */
  approved: string;
  decision: ReturnType<typeof useDecision>;
}

/** What a member asks for. Whoever may decides on it here, but not on his own, as long as somebody else may. */
export function RequestRow({ request, details, amount, approved, decision }: RequestRowProps) {
  const { id, userId, employeeName, status, decidesHimself } = request;
  const isOwn = useAuthStore((store) => store.userId) === userId;
  const canDecide = usePermissions().can("attendanceLeave", "approve") && (!isOwn || decidesHimself);
  return (
    <ActionRow
      title={employeeName ?? "—"}
      details={details}
      opens={{ kind: "teamDetail", employeeId: userId }}
      opensAs={employeeName ?? "Team"}
      aside={amount && <span className="font-mono text-primary">{amount}</span>}
    >
      {status !== "pending" && <Badge variant="info">{approved}</Badge>}
      {status === "pending" && !canDecide && <Badge variant="warning">Awaiting approval</Badge>}
      {status === "pending" && canDecide && <DecisionButtons id={id} decision={decision} />}
    </ActionRow>
  );
}
