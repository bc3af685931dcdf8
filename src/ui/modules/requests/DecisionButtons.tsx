import type { ComponentProps } from "react";
import { Button } from "@/ui/kit/Button";
import type { useDecision } from "./useDecision";

interface DecisionButtonsProps {
  /** The request's. */
  id: string;
  decision: ReturnType<typeof useDecision>;
  /** The look of its "Approve". */
  variant?: ComponentProps<typeof Button>["variant"];
}

export const DecisionButtons = ({ id, decision, variant = "tinted" }: DecisionButtonsProps) => (
  <span className="flex gap-1.5">
    <Button size="sm" variant={variant} disabled={decision.isDeciding} onClick={() => decision.approve(id)}>
      Approve
    </Button>
    <Button size="sm" variant="danger" disabled={decision.isDeciding} onClick={() => decision.reject(id)}>
      Reject
    </Button>
  </span>
);
