import { type AgentFireLogEntry, agentFireLogEntrySchema } from "@/contract/agentFireLog";
import { agentMessageTemplateSchema } from "@/contract/agentMessageTemplates";
import { type AgentRule, agentRuleSchema } from "@/contract/agentRules";
import { serverOnly, storedAs, table } from "./table";

export interface AgentRuleRecord extends Omit<AgentRule, "lastTriggeredAt"> {
  /** The user who last saved or enabled the agent. Its mails are sent in their name. */
  savedById: string;
  /** When the agent was enabled. Null while it is disabled. */
  since: string | null;
}

export interface FireLogRecord extends Omit<AgentFireLogEntry, "clientName"> {
  clientId: string;
  /** Identifies an event that the agent reports only once, such as a license that expires on a certain day. */
  occasion?: string;
}

/** A mail of an agent that was triggered. The record is deleted once the mail was sent to all recipients. */
export interface PendingAgentMail {
  id: string;
  agentRuleId: string;
  triggerEvent: string;
  at: string;
  /** The id of the task, the DSC or the license. */
  recordId: string;
  /** The user whose change triggered the agent. */
  actorId: string | null;
  occasion?: string;
  /** The staff members who were removed from the task. */
  takenOff?: string[];
  commentId?: string;
  /** The addresses that the mail was sent to, with the error if it couldn't be delivered. */
  told: { address: string; problem?: string }[];
  /** Whether unsent mails are tried again only on the next morning. */
  isResting?: boolean;
}

export const pendingAgentMailTables = {
  agentFirings: table(serverOnly<PendingAgentMail>(), { noun: null, order: "at", resource: null }),
};

export const agentTables = {
  agentRules: table(storedAs<AgentRuleRecord>(agentRuleSchema), {
    references: { savedById: "staff" },
    noun: "agent",
    indexes: ["module"],
    order: "-createdAt",
    resource: "agent-rules",
  }),
  /** Entries remain when their agent is deleted, but not when their client is. */
  agentFireLog: table(storedAs<FireLogRecord>(agentFireLogEntrySchema), {
    parents: { clientId: "clients" },
    references: { agentRuleId: "agentRules" },
    noun: null,
    indexes: ["module", "agentRuleId"],
    order: "-createdAt",
    resource: "agent-rules",
  }),
  agentMessageTemplates: table(agentMessageTemplateSchema, {
    noun: "message template",
    name: "name",
    indexes: ["module"],
    order: "-createdAt",
    resource: "agent-message-templates",
  }),
};
