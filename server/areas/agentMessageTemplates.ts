import { answers, deletes } from "@server/door/answers";
import type { agentMessageTemplateOperations } from "@/contract/agentMessageTemplates";

export const agentMessageTemplates = answers<typeof agentMessageTemplateOperations>({
  "agentMessageTemplates.list": {
    right: "agents:view",
    run: ({ firm }, { module }) => ({ items: firm.list("agentMessageTemplates", { module }) }),
  },
  "agentMessageTemplates.create": {
    right: "agents:create",
    run: ({ firm }, input) => firm.add("agentMessageTemplates", { subject: null, body: null, ...input }),
  },
  "agentMessageTemplates.delete": deletes("agents:delete", "agentMessageTemplates"),
});
