import { defineHandlers } from "@server/api/defineHandlers";
import { memoize } from "@server/store/memoize";
import type { FireLogRecord } from "@server/store/tables/agents";
import type { AgentFireLogEntry, agentFireLogOperations } from "@/contract/agentFireLog";

/** The history only grows, and each window reads it anew while agents write. */
const described = memoize(
  ({ clientId, occasion, ...entry }: FireLogRecord, clientName: string | undefined): AgentFireLogEntry => ({
    clientName: clientName ?? null,
    ...entry,
  }),
);

export const agentFireLog = defineHandlers<typeof agentFireLogOperations>({
  "agentFireLog.list": {
    right: "agents:view",
    run: ({ firm }, { module }) => {
      const clients = firm.namesById("clients");
      const items = firm.list("agentFireLog", { module });
      return { items: items.map((entry) => described(entry, clients.get(entry.clientId))) };
    },
  },
});
