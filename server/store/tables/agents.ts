import { type AgentFireLogEntry, agentFireLogEntrySchema } from "@/contract/agentFireLog";
import { agentMessageTemplateSchema } from "@/contract/agentMessageTemplates";
import { type AgentRule, agentRuleSchema } from "@/contract/agentRules";
import { own, shownAs, table } from "./table";

export interface AgentRuleRecord extends Omit<AgentRule, "lastTriggeredAt"> {
  /** Who saved it last, or switched it on: it writes in his name. */
  savedById: string;
  /** Since when it watches for its event. Null while it is off. */
  since: string | null;
}

export interface FireLogRecord extends Omit<AgentFireLogEntry, "clientName"> {
  clientId: string;
  /** What an agent tells of once only. */
  occasion?: string;
}

/** An agent that was set off, until all its mails are out. */
export interface Firing {
  id: string;
  agentRuleId: string;
  triggerEvent: string;
  at: string;
  /** The task, the certificate or the license. */
  recordId: string;
  /** Who has set it off. */
  actorId: string | null;
  occasion?: string;
  takenOff?: string[];
  commentId?: string;
  /** Who was written to already, with what went wrong. */
  told: { address: string; problem?: string }[];
  /** Whether it waits for the next morning. */
  isResting?: boolean;
}

/** What only the server reads. */
export const firingTables = {
  agentFirings: table(own<Firing>(), { noun: null, order: "at", resource: null }),
};

export const agentTables = {
  agentRules: table(shownAs<AgentRuleRecord>(agentRuleSchema), {
    refers: { savedById: "staff" },
    noun: "agent",
    find: ["module"],
    order: "-createdAt",
    resource: "agent-rules",
  }),
  /** It outlives its agents, but speaks of clients. */
  agentFireLog: table(shownAs<FireLogRecord>(agentFireLogEntrySchema), {
    of: { clientId: "clients" },
    refers: { agentRuleId: "agentRules" },
    noun: null,
    find: ["module", "agentRuleId"],
    order: "-createdAt",
    resource: "agent-rules",
  }),
  agentMessageTemplates: table(agentMessageTemplateSchema, {
    noun: "message template",
    name: "name",
    find: ["module"],
    order: "-createdAt",
    resource: "agent-message-templates",
  }),
};
