import { answers } from "@server/door/answers";
import type { agentFireLogOperations } from "@/contract/agentFireLog";

export const agentFireLog = answers<typeof agentFireLogOperations>({
  "agentFireLog.list": {
    right: "agents:view",
    run: ({ firm }, { module }) => {
      const clients = firm.names("clients");
      const items = firm.list("agentFireLog", { module });
      return {
        items: items.map(({ clientId, occasion, ...entry }) => ({
          clientName: clients.get(clientId) ?? null,
          ...entry,
        })),
      };
    },
  },
});
