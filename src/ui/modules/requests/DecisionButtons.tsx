import type { ComponentProps } from "react";
import { Button } from "@/ui/kit/Button";
import type { useRequestDecision } from "./useRequestDecision";

interface DecisionButtonsProps {
  requestId: string;
  decision: ReturnType<typeof useRequestDecision>;
  /** The variant of the "Approve" button. */
  variant?: ComponentProps<typeof Button>["variant"];
}

export const DecisionButtons = ({ requestId, decision, variant = "tinted" }: DecisionButtonsProps) => (
  <span className="flex gap-1.5">
    <Button
      size="sm"
      variant={variant}
      disabled={decision.isDeciding}
      onClick={() => decision.approve(requestId)}
    >
      Approve
    </Button>
    <Button
      size="sm"
      variant="danger"
      disabled={decision.isDeciding}
      onClick={() => decision.reject(requestId)}
    >
      Reject
    </Button>
  </span>
);
