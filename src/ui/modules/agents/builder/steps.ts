import type { AgentRecipientRole } from "@/contract/constants/agents";
import { HUES } from "@/ui/kit/hues";
import { fieldsFor } from "@/ui/records/fieldsFor";

export const agentFields = fieldsFor<"agentRules.create" | "agentRules.update">()({
  triggerEvent: "",
  recipientRoles: [],
  channel: null,
  subject: "",
  body: "",
});

export interface Message {
  subject: string;
  body: string;
}

export interface Agent extends Message {
  triggerEvent: string;
  recipientRoles: AgentRecipientRole[];
  channel: "email" | null;
}

export type Step = "event" | "recipients" | "channel" | "action";

/** A step keeps its colours from its card to its place in the summary. */
export const STEP_LOOKS: Record<Step, string> = {
  event: `${HUES.orange.soft} ${HUES.orange.border}`,
  recipients: `${HUES.purple.soft} ${HUES.purple.border}`,
  channel: `${HUES.green.soft} ${HUES.green.border}`,
  action: "border-brand-tint bg-card text-brand",
};

export const isWritten = ({ subject, body }: Message): boolean => subject.trim() !== "" && body.trim() !== "";

export const doneSteps = (agent: Agent): Record<Step, boolean> => ({
  event: agent.triggerEvent !== "",
  recipients: agent.recipientRoles.length > 0,
  channel: agent.channel !== null,
  action: isWritten(agent),
});
