import { agentFireStatuses, agentModules } from "./constants/agents";
import { type Infer, integer, itemsSchema, literal, object, oneOf, text, uuid } from "./fields";
import { get } from "./operation";

export const agentFireLogEntrySchema = object({
  id: uuid(),
  agentRuleId: uuid(),
  module: oneOf(agentModules),
  triggerEvent: text(),
  /** The name of the record that triggered the agent. */
  entityLabel: text().nullable(),
  recipientCount: integer(),
  status: oneOf(agentFireStatuses),
  errorMessage: text().nullable(),
  channel: literal("email").nullable(),
  clientName: text().nullable(),
  ruleLabel: text().nullable(),
  recipientLabel: text().nullable(),
  createdAt: text(),
});
export type AgentFireLogEntry = Infer<typeof agentFireLogEntrySchema>;

export const listAgentFireLogQuerySchema = object({ module: oneOf(agentModules).optional() });

export const agentFireLogOperations = {
  "agentFireLog.list": get(
    "/v1/agent-rules/fire-log",
    listAgentFireLogQuerySchema,
    itemsSchema(agentFireLogEntrySchema),
  ),
};
