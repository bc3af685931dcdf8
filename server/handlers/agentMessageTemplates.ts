import { defineHandlers, deleteHandler } from "@server/api/defineHandlers";
import type { agentMessageTemplateOperations } from "@/contract/agentMessageTemplates";

export const agentMessageTemplates = defineHandlers<typeof agentMessageTemplateOperations>({
  "agentMessageTemplates.list": {
    right: "agents:view",
    run: ({ firm }, { module }) => ({ items: firm.list("agentMessageTemplates", { module }) }),
  },
  "agentMessageTemplates.create": {
    right: "agents:create",
    run: ({ firm }, input) => firm.add("agentMessageTemplates", { subject: null, body: null, ...input }),
  },
  "agentMessageTemplates.delete": deleteHandler("agents:delete", "agentMessageTemplates"),
});
