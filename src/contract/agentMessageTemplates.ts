import { agentModules } from "./constants/agents";
import { emptyOutputSchema, type Infer, idSchema, itemsSchema, object, oneOf, text, uuid } from "./fields";
import { get, post } from "./operation";

export const agentMessageTemplateSchema = object({
  id: uuid(),
  module: oneOf(agentModules),
  name: text(),
  subject: text().nullable(),
  body: text().nullable(),
  createdAt: text(),
  updatedAt: text(),
});
export type AgentMessageTemplate = Infer<typeof agentMessageTemplateSchema>;

export const listAgentMessageTemplatesQuerySchema = object({ module: oneOf(agentModules).optional() });
export const createAgentMessageTemplateInputSchema = object({
  module: oneOf(agentModules),
  name: text({ min: 1, max: 150 }),
  subject: text({ max: 300 }).optional(),
  body: text({ max: 5000 }).optional(),
});

export const agentMessageTemplateOperations = {
  "agentMessageTemplates.list": get(
    "/v1/agent-message-templates",
    listAgentMessageTemplatesQuerySchema,
    itemsSchema(agentMessageTemplateSchema),
  ),
  "agentMessageTemplates.create": post(
    "/v1/agent-message-templates",
    createAgentMessageTemplateInputSchema,
    agentMessageTemplateSchema,
  ),
  "agentMessageTemplates.delete": post("/v1/agent-message-templates/delete", idSchema, emptyOutputSchema),
};
