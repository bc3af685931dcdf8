import type { AgentRule } from "@/contract/agentRules";
import {
  AGENT_RECIPIENT_ROLES,
  AGENT_TRIGGER_EVENTS_BY_MODULE,
  type AgentModule,
} from "@/contract/constants/agents";

export const MODULE_LABEL: Record<AgentModule, string> = { task: "Task", dsc: "DSC", license: "License" };

/** The name of a trigger event, or its id if the event is unknown. */
export const triggerLabel = (module: AgentModule, event: string): string =>
  AGENT_TRIGGER_EVENTS_BY_MODULE[module].find(({ id }) => id === event)?.label ?? event;

/** Such as "Assignee, Client". */
export const recipientLabels = (roles: readonly string[]): string =>
  roles.map((role) => AGENT_RECIPIENT_ROLES.find(({ id }) => id === role)?.label ?? role).join(", ");

/** A name for an agent, such as "Task Completed → Assignee, Client". Users can't name agents. */
export const ruleName = ({
  module,
  triggerEvent,
  recipientRoles,
}: Pick<AgentRule, "module" | "triggerEvent" | "recipientRoles">): string =>
  `${triggerLabel(module, triggerEvent)} → ${recipientLabels(recipientRoles) || "No recipients"}`;
