import { AGENT_RECIPIENT_ROLES, agentModules, agentStatuses } from "./constants/agents";
import {
  editableFields,
  emptyOutputSchema,
  type Infer,
  idSchema,
  itemsSchema,
  listOf,
  literal,
  madeOf,
  object,
  oneOf,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";

const agentModuleSchema = oneOf(agentModules);
const agentStatusSchema = oneOf(agentStatuses);
const agentRecipientRoleSchema = oneOf(AGENT_RECIPIENT_ROLES.map(({ id }) => id));

const agentRuleFields = {
  module: agentModuleSchema,
  /** The event that starts the agent, such as "task.created". */
  triggerEvent: text({ min: 1, max: 100 }),
  recipientRoles: listOf(agentRecipientRoleSchema, { min: 1 }),
  channel: literal("email"),
  timing: literal("immediate"),
  subject: text({ max: 300 }).optional(),
  body: text({ max: 10_000 }).optional(),
};

export const agentRuleSchema = object({
  ...agentRuleFields,
  id: uuid(),
  subject: text().nullable(),
  body: text().nullable(),
  status: agentStatusSchema,
  createdAt: text(),
  updatedAt: text(),
  lastTriggeredAt: text().nullable(),
});
export type AgentRule = Infer<typeof agentRuleSchema>;

export const createAgentRuleInputSchema = object(agentRuleFields);
export const updateAgentRuleInputSchema = object({
  ...editableFields(agentRuleFields),
  id: uuid(),
  madeOf: madeOf(),
});
export const setAgentRuleStatusInputSchema = object({ id: uuid(), status: agentStatusSchema });
export const listAgentRulesQuerySchema = object({ module: agentModuleSchema.optional() });

export const listAgentRulesOutputSchema = object({
  ...itemsSchema(agentRuleSchema).shape,
  /** Why the caller can't add, edit or switch on agents of the requested module. Absent if they can. */
  whyReadOnly: text().optional(),
});

export const agentRuleOperations = {
  "agentRules.list": get("/v1/agent-rules", listAgentRulesQuerySchema, listAgentRulesOutputSchema),
  "agentRules.create": post("/v1/agent-rules", createAgentRuleInputSchema, agentRuleSchema),
  "agentRules.update": post("/v1/agent-rules/update", updateAgentRuleInputSchema, agentRuleSchema),
  "agentRules.setStatus": post("/v1/agent-rules/set-status", setAgentRuleStatusInputSchema, agentRuleSchema),
  "agentRules.delete": post("/v1/agent-rules/delete", idSchema, emptyOutputSchema),
};
