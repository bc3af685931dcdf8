import { defineHandlers } from "@server/api/defineHandlers";
import { memoize } from "@server/store/memoize";
import type { FireLogRecord } from "@server/store/tables/agents";
import type { AgentFireLogEntry, agentFireLogOperations } from "@/contract/agentFireLog";

/** Memoized, because all open windows reload the whole history whenever an agent sends a mail. */
const describeEntry = memoize(
  ({ clientId, occasion, ...entry }: FireLogRecord, clientName: string | undefined): AgentFireLogEntry => ({
    clientName: clientName ?? null,
    ...entry,
  }),
);

export const agentFireLog = defineHandlers<typeof agentFireLogOperations>({
  "agentFireLog.list": {
    right: "agents:view",
    run: ({ firm }, { module }) => {
      const clientNames = firm.namesById("clients");
      const entries = firm.list("agentFireLog", { module });
      return { items: entries.map((entry) => describeEntry(entry, clientNames.get(entry.clientId))) };
    },
  },
});
