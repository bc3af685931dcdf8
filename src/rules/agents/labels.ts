import type { AgentRule } from "@/contract/agentRules";
import {
  AGENT_RECIPIENT_ROLES,
  AGENT_TRIGGER_EVENTS_BY_MODULE,
  type AgentModule,
} from "@/contract/constants/agents";

export const MODULE_LABEL: Record<AgentModule, string> = { task: "Task", dsc: "DSC", license: "License" };

/** What an event is called, or its id where the catalogue doesn't know it. */
export const triggerLabel = (module: AgentModule, event: string): string =>
  AGENT_TRIGGER_EVENTS_BY_MODULE[module].find(({ id }) => id === event)?.label ?? event;

/** "Assignee, Client" */
export const recipientLabels = (roles: readonly string[]): string =>
  roles.map((role) => AGENT_RECIPIENT_ROLES.find(({ id }) => id === role)?.label ?? role).join(", ");

/** "Task Completed → Assignee, Client": agents have no name of their own. */
export const ruleName = ({
  module,
  triggerEvent,
  recipientRoles,
}: Pick<AgentRule, "module" | "triggerEvent" | "recipientRoles">): string =>
  `${triggerLabel(module, triggerEvent)} → ${recipientLabels(recipientRoles) || "No recipients"}`;
