import { agentFireStatuses, agentModules } from "./choices/agents";
import { fixed, integer, itemsOf, object, oneOf, type Read, text, uuid } from "./fields";
import { get } from "./operation";

export const agentFireLogEntrySchema = object({
  id: uuid(),
  agentRuleId: uuid(),
  module: oneOf(agentModules),
  triggerEvent: text(),
  /** Names the record that set the agent off. */
  entityLabel: text().nullable(),
  recipientCount: integer(),
  status: oneOf(agentFireStatuses),
  errorMessage: text().nullable(),
  channel: fixed("email").nullable(),
  clientName: text().nullable(),
  ruleLabel: text().nullable(),
  recipientLabel: text().nullable(),
  createdAt: text(),
});
export type AgentFireLogEntry = Read<typeof agentFireLogEntrySchema>;

export const listAgentFireLogQuerySchema = object({ module: oneOf(agentModules).optional() });

export const agentFireLogOperations = {
  "agentFireLog.list": get(
    "/v1/agent-rules/fire-log",
    listAgentFireLogQuerySchema,
    itemsOf(agentFireLogEntrySchema),
  ),
};
