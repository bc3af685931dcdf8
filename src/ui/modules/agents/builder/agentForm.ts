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

export interface AgentMessage {
  subject: string;
  body: string;
}

export interface AgentValues extends AgentMessage {
  triggerEvent: string;
  recipientRoles: AgentRecipientRole[];
  channel: "email" | null;
}

export type Step = "event" | "recipients" | "channel" | "action";

/** The colours of each step, both on the canvas and in the summary. */
export const STEP_CLASS: Record<Step, string> = {
  event: `${HUES.orange.soft} ${HUES.orange.border}`,
  recipients: `${HUES.purple.soft} ${HUES.purple.border}`,
  channel: `${HUES.green.soft} ${HUES.green.border}`,
  action: "border-brand-tint bg-card text-brand",
};

export const hasSubjectAndBody = ({ subject, body }: AgentMessage): boolean =>
  subject.trim() !== "" && body.trim() !== "";

export const getCompletedSteps = (agent: AgentValues): Record<Step, boolean> => ({
  event: agent.triggerEvent !== "",
  recipients: agent.recipientRoles.length > 0,
  channel: agent.channel !== null,
  action: hasSubjectAndBody(agent),
});
